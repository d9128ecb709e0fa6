import { TestBed } from '@angular/core/testing';
import { expect, it } from 'vitest';
import { Events } from './events.service';

it('delivers an event to the current subscribers only', () => {
  const events = TestBed.inject(Events);
  const heard: unknown[] = [];

  events.publish('TransferFrom', 'before anybody listens');
  const first = events.subscribe('TransferFrom', (log) => heard.push(['first', log]));
  events.subscribe('TransferFrom', { next: (log) => heard.push(['second', log]), complete: () => heard.push('end') });
  events.publish('TransferFrom', 1);
  first.unsubscribe();
  events.publish('TransferFrom', 2);
  events.destroy('TransferFrom');
  events.publish('TransferFrom', 3);
  events.subscribe('TransferFrom', (log) => heard.push(['again', log]));
  events.publish('TransferFrom', 4);

  expect(heard).toEqual([['first', 1], ['second', 1], ['second', 2], 'end', ['again', 4]]);
});
