import { Component, computed, inject, input } from '@angular/core';
import { TranslatePipe, TranslateService } from '@ngx-translate/core';
import { CustomThemeWrapperComponent } from '../../common/custom-theme-wrapper.component';
import { translated } from '../../common/translated';

/** An entry of the action menu. The host may keep more members in it. */
export interface ActionMenuItem {
  /** A translation key or a ready text. */
  title: string;
}

/** A menu that tells its host which entry was tapped. The host closes it. */
@Component({
  selector: 'app-prod-popover',
  imports: [CustomThemeWrapperComponent, TranslatePipe],
  template: `
    <lib-custom-theme-wrapper>
      <h2>{{ 'CertificateInfos.view.more' | translate }}</h2>
      @for (label of labels(); track $index) {
        <button type="button" (click)="onClickItem()?.($index)">{{ label }}</button>
      }
    </lib-custom-theme-wrapper>
  `,
  styleUrl: './prod-popover.component.scss',
})
export class ProdPopoverComponent {
  readonly actionMenuItems = input<readonly ActionMenuItem[]>([]);
  readonly onClickItem = input<(index: number) => unknown>();

  private readonly translate = inject(TranslateService);

  protected readonly labels = computed(() =>
    this.actionMenuItems().map(({ title }) => translated(this.translate, title)),
  );
}
