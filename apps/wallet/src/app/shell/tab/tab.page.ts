import { Component } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** The outlet of the tabs. */
@Component({ selector: 'app-tab', imports: [IonRouterOutlet], template: '<ion-router-outlet />' })
export class TabPage {}
