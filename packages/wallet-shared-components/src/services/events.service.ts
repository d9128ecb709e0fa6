import { Injectable } from '@angular/core';
import { Subject, type Observer, type Subscription } from 'rxjs';

/** A publish-subscribe bus by topic, without replay. */
@Injectable({ providedIn: 'root' })
export class Events {
  private readonly topics = new Map<string, Subject<unknown>>();

  /** `Data` is what the topic's publishers hand over; it is not checked. */
  subscribe<Data>(topic: string, handler: ((data: Data) => void) | Partial<Observer<Data>>): Subscription {
    let listeners = this.topics.get(topic);
    if (!listeners) this.topics.set(topic, (listeners = new Subject()));
    return (listeners as Subject<unknown> as Subject<Data>).subscribe(handler);
  }

  publish(topic: string, data?: unknown): void {
    this.topics.get(topic)?.next(data);
  }

  destroy(topic: string): void {
    const listeners = this.topics.get(topic);
    this.topics.delete(topic);
    listeners?.complete();
  }
}
