/*
 * Puts the tour into a small host component that supplies the claim control and collects what the
 * tour reports. Step numbers and the word 'over' go into one list, so the tests check their order
 * as well as their values.
 */
import { Component, signal } from '@angular/core';
import { TestBed } from '@angular/core/testing';
import { provideTranslateService } from '@ngx-translate/core';
import { beforeEach, describe, expect, it, vi } from 'vitest';
import { OnboardingSliderComponent } from './onboarding-slider.component';

// Vitest moves this call above the imports, so the replacement is in place when the component
// loads.
vi.mock('swiper/element/bundle', () => import('../../../../../test/swiper'));

@Component({
  imports: [OnboardingSliderComponent],
  template: `
    <app-onboarding-slider
      assetType="digitalTwin"
      [currentCertificate]="{ isRequestable: claimable() }"
      (currentStep)="reports.push($event)"
      (skipOnBoarding)="reports.push('over')"
    >
      <button>Claim it</button>
    </app-onboarding-slider>
  `,
})
class PassportComponent {
  /**
   * A signal, so that a test can withdraw the claim while the tour is running.
   */
  readonly claimable = signal(true);
  readonly reports: unknown[] = [];
}

describe('OnboardingSliderComponent', () => {
  let passport: PassportComponent;
  let page: HTMLElement;
  let settled: () => Promise<unknown>;

  beforeEach(async () => {
    TestBed.configureTestingModule({ providers: [provideTranslateService()] });
    const fixture = TestBed.createComponent(PassportComponent);
    passport = fixture.componentInstance;
    page = fixture.nativeElement as HTMLElement;
    settled = () => fixture.whenStable();
    await settled();
    // The first report may come after the view has settled. Waiting for it lets each test start
    // from the list [0].
    await vi.waitFor(() => expect(passport.reports).toEqual([0]));
  });

  // The place narrows the search to one slide or to the final step, since the same label occurs in
  // more than one of them.
  const tap = async (place: string, text: string) => {
    const buttons = [...page.querySelectorAll<HTMLElement>(`${place} button`)];
    buttons.find((button) => button.textContent.includes(text))!.click();
    await settled();
  };

  it('jumps to the step with the claim control, which can be left without a claim', async () => {
    // Skipping on the second slide leads straight to the final step, so 4 follows 0 in the reports
    // without 1 to 3.
    await tap('swiper-slide:nth-of-type(2)', 'skip');

    expect(page.querySelector('swiper-container')).toBeNull();
    expect(page.querySelector('.final.shown')?.textContent).toContain('Claim it');

    // Opening the final step reported only 4; leaving it is what reports the end.
    await tap('.final', 'skip');
    expect(passport.reports).toEqual([0, 4, 'over']);
  });

  it('ends after the steps when there is nothing to claim', async () => {
    // With nothing to claim, 4 and 'over' are reported together and the final step stays hidden.
    passport.claimable.set(false);
    await settled();
    await tap('swiper-slide:nth-of-type(4)', 'gotIt');

    expect(page.querySelector('.final.shown')).toBeNull();
    expect(passport.reports).toEqual([0, 4, 'over']);
  });
});
