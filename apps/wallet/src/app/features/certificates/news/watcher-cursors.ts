import { Injectable, inject } from '@angular/core';
import { serverClock } from '@zerlin/zerlinjs/clock';
import { firstValueFrom } from 'rxjs';
import * as v from 'valibot';
import { storageKeys } from '../../../../config/storage-keys';
import { NativeStorageObservableCache } from '../../../core/platform/observable-cache-storage';
import { StorageService } from '../../../core/platform/storage.service';

export type Cursor = 'transferFromDate' | 'transferToDate' | 'messageSentDate';

/**
 * How far the event watcher has got: for each kind of event, a time and the events announced around that time. The times
 * are the API's, since the device's clock may be wrong and set right later.
 */
@Injectable({ providedIn: 'root' })
export class WatcherCursors {
  private readonly storage = inject(StorageService).nativeStorage;

  private readonly dates = {
    transferFromDate: this.dateCell(storageKeys.transferFromDate),
    transferToDate: this.dateCell(storageKeys.transferToDate),
    messageSentDate: this.dateCell(storageKeys.messageSentDate),
  };
  /** Keys of the latest events that were announced. */
  readonly announced = new NativeStorageObservableCache<Partial<Record<Cursor, string[]>>>(
    this.storage,
    storageKeys.announcedEvents,
    {},
    v.record(v.string(), v.array(v.string())),
  );
  /** When the newest event happened that was listed. */
  readonly newest = new NativeStorageObservableCache<Partial<Record<Cursor, number>>>(
    this.storage,
    storageKeys.newestEvents,
    {},
    v.record(v.string(), v.number()),
  );
  /** A `performance.now()`. */
  private startedAt = performance.now();

  /** Forgets the stored cursors. All of them start now. */
  restart(): void {
    this.startedAt = performance.now();
    for (const date of Object.values(this.dates)) date.set('');
    this.newest.set({});
  }

  /**
   * In milliseconds. A cursor that is missing or in the future starts when the app did, so that a claim made before the
   * first poll is announced. Call it once the API's time is known.
   */
  async getDateCursor(cursor: Cursor): Promise<number> {
    const stored = Date.parse(await firstValueFrom(this.dates[cursor].get()));
    if (stored <= serverClock.now()) return stored;
    return this.upsertDateCursor(cursor, serverClock.now() - performance.now() + this.startedAt);
  }

  /** `time` is the API's. */
  upsertDateCursor(cursor: Cursor, time: number): number {
    this.dates[cursor].set(new Date(time).toISOString());
    return time;
  }

  private dateCell(key: string): NativeStorageObservableCache<string> {
    return new NativeStorageObservableCache(this.storage, key, '', v.string());
  }
}
