/*
 * Shows the introduction and records when the user has finished it. The class serves both a modal
 * opened by a guard and a routed page, and only the way out differs: it closes the dialog if there
 * is one and otherwise goes to the app's root. The loader stays hidden from entering until
 * leaving.
 */
import { CUSTOM_ELEMENTS_SCHEMA, Component, inject } from '@angular/core';
import type { ViewDidEnter, ViewWillLeave } from '@ionic/angular';
import { IonContent } from '@ionic/angular/ion-content';
import { IonIcon } from '@ionic/angular/ion-icon';
import { NavController } from '@ionic/angular/nav-controller';
import { TranslatePipe } from '@ngx-translate/core';
import { SafeHtmlPipe } from '@zerlinprivate/wallet-shared-components';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { addIcons } from 'ionicons';
import { arrowForward } from 'ionicons/icons';
import { UserService } from '../../../core/account/user.service';
import { EventLoggerService } from '../../../core/reporting/event-logger.service';
import { CarouselDirective } from '../../../core/ui/carousel.directive';
import { setLoaderHidden } from '../../../core/ui/set-loader-hidden';

/**
 * The call slide('slide1', 'onboarding-screen-9') gives the title key OnBoarding.slide1.title and
 * the picture assets/imgs/onboarding-screen-9.svg. The number of the picture is independent of the
 * slide's.
 */
const slide = (name: string, picture: string) => ({
  title: `OnBoarding.${name}.title`,
  description: `OnBoarding.${name}.description`,
  imgurl: `assets/imgs/${picture}.svg`,
});

/** The introduction, in four slides. Opens as a modal or as a page. */
@Component({
  selector: 'app-intro',
  imports: [CarouselDirective, IonContent, IonIcon, SafeHtmlPipe, TranslatePipe],
  schemas: [CUSTOM_ELEMENTS_SCHEMA],
  templateUrl: './intro.page.html',
  styleUrl: './intro.page.scss',
})
export class IntroPage implements ViewDidEnter, ViewWillLeave {
  readonly dialog = new DialogRef();

  protected readonly logger = inject(EventLoggerService);
  private readonly user = inject(UserService);
  private readonly navigation = inject(NavController);

  protected readonly arrSlides = [
    slide('slide1', 'onboarding-screen-9'),
    slide('slide2', 'onboarding-screen-6'),
    slide('slide3', 'onboarding-screen-7'),
    slide('slide4', 'onboarding-screen-8'),
  ];

  constructor() {
    // Ionicons finds an icon by its name only after it has been registered.
    addIcons({ arrowForward });
  }

  ionViewDidEnter(): void {
    setLoaderHidden(true);
    this.logger.logScreen('intro');
  }

  ionViewWillLeave(): void {
    setLoaderHidden(false);
  }

  protected async getStarted(): Promise<void> {
    this.logger.logEvent('intro-end');
    // Comes before leaving, so that a guard that runs on the way to the root already finds the
    // introduction finished.
    this.user.setOnBoardingStatus();
    // This is where the two ways of opening are told apart. With navigateRoot the root becomes the
    // new start of Ionic's page stack, so the introduction isn't left beneath it.
    await (this.dialog.exists ? this.dialog.close() : this.navigation.navigateRoot('/'));
  }
}
