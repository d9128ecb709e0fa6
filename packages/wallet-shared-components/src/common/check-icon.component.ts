import { Component, input } from '@angular/core';

/** A green tick, or a red exclamation mark. */
@Component({
  selector: 'app-check-icon',
  template: `
    <svg
      viewBox="0 0 40 40"
      fill="none"
      stroke-width="4"
      stroke-linecap="round"
      stroke-linejoin="round"
      aria-hidden="true"
    >
      @if (isEnable()) {
        <circle cx="20" cy="20" r="20" fill="#41cb70" />
        <path d="M11.5 20.5l6 6 11-12.5" stroke="#fff" />
      } @else {
        <circle cx="20" cy="20" r="18" fill="#fff" stroke="#e5383b" />
        <path d="M20 10.5v11M20 29v.1" stroke="#e5383b" />
      }
    </svg>
  `,
  styles: `
    :host,
    svg {
      display: block;
      width: 100%;
      min-width: 20px;
      height: 100%;
      min-height: 20px;
    }
  `,
})
export class CheckIconComponent {
  readonly isEnable = input(false);
}
