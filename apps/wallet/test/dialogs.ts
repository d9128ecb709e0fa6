import type { Type } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { vi } from 'vitest';
import { Dialogs, type Choice, type Question } from '../src/app/core/ui/dialogs';

/** Stands in for `Dialogs`: a modal or popover stays open until the test calls `close`. */
export class FakeDialogs {
  close!: (answer?: unknown) => void;
  private readonly closed = new Promise((resolve) => (this.close = resolve));

  readonly modal = vi.fn((_component: unknown, _options?: object) => this.closed);
  readonly popover = vi.fn((_component: unknown, _options?: object) => this.closed);
  readonly confirm = vi.fn(async (_question: Question) => false);
  readonly choose = vi.fn(async (_choice: Choice): Promise<string | undefined> => undefined);

  readonly provider = { provide: Dialogs, useValue: this };
}

/** Renders a component inside a stand-in for its modal. `dismiss` is called when the component closes that modal. */
export async function renderInModal<C>(component: Type<C>, inputs: Record<string, unknown> = {}) {
  const fixture = TestBed.createComponent(component);
  const view = fixture.nativeElement as HTMLElement;
  const dismiss = vi.fn(async (_answer?: unknown, _role?: string) => true);

  vi.spyOn(view, 'closest').mockReturnValue(Object.assign(document.createElement('ion-modal'), { dismiss }));
  for (const [name, value] of Object.entries(inputs)) fixture.componentRef.setInput(name, value);
  await fixture.whenStable();
  return { fixture, view, dismiss };
}
