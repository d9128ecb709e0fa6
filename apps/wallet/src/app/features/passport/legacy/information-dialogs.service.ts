import { Injectable } from '@angular/core';

/** Opens what the legacy passport tells about its product: transparency, labels and seals. */
@Injectable()
export class InformationDialogsService {
  async onClickTransparency(_jsonUrl: string): Promise<void> {
    // Not built yet.
  }

  async onClickTransparencyItems(): Promise<void> {
    // Not built yet.
  }

  /** `title` is that of a label in `PassportDetailsService.labels`. */
  async openLabelModal(_title: string): Promise<void> {
    // Not built yet.
  }

  async openPGeneve(): Promise<void> {
    // Not built yet.
  }

  async openSwissMade(): Promise<void> {
    // Not built yet.
  }
}
