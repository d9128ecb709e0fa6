import { Component } from '@angular/core';
import { IonRouterOutlet } from '@ionic/angular/ion-router-outlet';

/** The frame of the main pages. */
@Component({ selector: 'app-tab', imports: [IonRouterOutlet], template: '<ion-router-outlet />' })
export class TabPage {}
