import { HttpClient } from '@angular/common/http';
import { Component, ElementRef, effect, inject, input, signal } from '@angular/core';
import { ImageSourcePipe } from '../pipes/pipes';

/** The host app's file `svg/<name>.svg`, inlined so that it can be coloured. */
@Component({
  selector: 'lib-icon, icon',
  host: { 'aria-hidden': 'true' },
  template: '',
  styles: `
    :host {
      display: inline-flex;
      align-items: center;
      justify-content: center;
      overflow: hidden;
      user-select: none;
    }
  `,
})
export class IconComponent {
  readonly name = input<string>();
  /** A CSS length. */
  readonly size = input('24px');
  readonly color = input('#000');

  private readonly svg = signal<Element | null>(null);

  constructor() {
    const host = inject<ElementRef<HTMLElement>>(ElementRef).nativeElement;
    const http = inject(HttpClient);
    const imageSrc = new ImageSourcePipe();

    effect((onCleanup) => {
      const name = this.name();
      if (!name) return;
      host.replaceChildren();
      const request = http.get(imageSrc.transform(`svg/${name}.svg`), { responseType: 'text' }).subscribe((file) => {
        const svg = new DOMParser().parseFromString(file, 'text/html').querySelector('body > svg');
        if (svg) host.append(svg);
        this.svg.set(svg);
      });
      onCleanup(() => request.unsubscribe());
    });

    effect(() => {
      const attributes = { fill: this.color(), width: this.size(), height: this.size() };
      for (const [name, value] of Object.entries(attributes)) {
        if (value) this.svg()?.setAttribute(name, value);
      }
    });
  }
}
