/*
 * Takes in batches of analytics events over HTTP and answers each with its event count. `events`
 * reads them back from the recorded requests.
 */
import { Service } from '../server.ts';

export interface AnalyticsEvent {
  event_type: string;
  user_id?: string;
  device_id?: string;
  insert_id?: string;
  app_version?: string;
  event_properties?: Record<string, unknown>;
  user_properties?: { $set?: Record<string, unknown> };
}

export class Analytics extends Service {
  constructor() {
    super();
    this.on('POST', '/2/httpapi', ({ body }) => ({
      code: 200,
      events_ingested: (body as { events: unknown[] }).events.length,
    }));
  }

  /** The events received so far, oldest first. */
  get events(): AnalyticsEvent[] {
    // Each request holds a batch: two requests with 3 and 2 events give 5.
    return this.asked('/2/httpapi').flatMap(({ body }) => (body as { events: AnalyticsEvent[] }).events);
  }
}
