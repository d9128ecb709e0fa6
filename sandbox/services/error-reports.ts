import { Service } from '../server.ts';

export interface ErrorReport {
  release?: string;
  environment?: string;
  tags?: Record<string, unknown>;
  message?: string;
  exception?: { values: { type?: string; value?: string }[] };
}

export class ErrorReports extends Service {
  constructor() {
    super();
    this.on('POST', '/api/:project/envelope/', () => ({}));
  }

  /** The error reports received so far, oldest first, without sessions and traces. */
  get reports(): ErrorReport[] {
    return this.asked('/api/:project/envelope/').flatMap(({ body }) => {
      // An envelope is one header line, then pairs of lines: item header and item payload.
      const [, ...lines] = String(body)
        .trim()
        .split('\n')
        .map((line) => JSON.parse(line) as object);
      return lines.flatMap((line, index) => {
        const isReport = index % 2 === 0 && (line as { type: string }).type === 'event';
        return isReport ? [lines[index + 1] as ErrorReport] : [];
      });
    });
  }
}
