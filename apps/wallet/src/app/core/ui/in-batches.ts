import { computed, signal, type Signal } from '@angular/core';

const batchSize = 12;

/** Shows the beginning of a long list. An `ion-infinite-scroll` adds a batch by `showMore`. */
export function inBatches<Item>(items: Signal<readonly Item[]>) {
  const count = signal(batchSize);
  return {
    shown: computed(() => items().slice(0, count())),
    hasMore: computed(() => count() < items().length),
    showMore: (): void => count.update((count) => count + batchSize),
  };
}
