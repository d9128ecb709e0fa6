import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { environment } from '../../../environments/environment';

/** Sends messages to the maker's chat, if the deployment has a web-hook for them. */
@Injectable({ providedIn: 'root' })
export class SlackService {
  private readonly http = inject(HttpClient);

  /** Returns at once. Whether the message arrives is not known. */
  sendMessage(text: string): void {
    const { host, path, apikey } = environment.slack;
    if (!path || !apikey) return;
    const url = `${host}/services/${path}/${apikey}`;
    const body = JSON.stringify({ text, channel: '#alerts' });
    // Not application/json, for which the browser would first ask the server's permission (CORS preflight).
    const headers = { 'Content-Type': 'application/x-www-form-urlencoded' };
    this.http.post(url, body, { headers, responseType: 'text' }).subscribe({ error: () => undefined });
  }
}
