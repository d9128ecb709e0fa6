import { Component } from '@angular/core';
import { LegacyTabComponent } from './legacy-tab.component';

/** The tab area: the pages of the tabs, above their bar. */
@Component({ selector: 'app-tab', imports: [LegacyTabComponent], template: '<legacy-app-tab />' })
export class TabPage {}
