import { Service } from '../server.ts';

export interface ErrorReport {
  release?: string;
  environment?: string;
  tags?: Record<string, unknown>;
  message?: string;
  exception?: { values: { type?: string; value?: string }[] };
}

/** The error-report service. */
export class ErrorReports extends Service {
  constructor() {
    super();
    this.on('POST', '/api/:project/envelope/', () => ({}));
  }

  /** The reports so far, in order; sessions and traces are none. */
  get reports(): ErrorReport[] {
    return this.asked('/api/:project/envelope/').flatMap(({ body }) => {
      // A head, then a line that says what follows and the thing itself, in turns.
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
