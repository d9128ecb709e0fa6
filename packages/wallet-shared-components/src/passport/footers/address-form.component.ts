import { Component, effect, model, input, output } from '@angular/core';
import { toSignal } from '@angular/core/rxjs-interop';
import { FormControl, FormGroup, ReactiveFormsModule, Validators } from '@angular/forms';
import { IonButton } from '@ionic/angular/ion-button';
import { TranslatePipe } from '@ngx-translate/core';
import { map } from 'rxjs';
import { CustomValidator } from '../../common/custom-validator';

/** Asks for the address of another wallet, to claim the certificate for it. */
@Component({
  selector: 'lib-address-form',
  imports: [IonButton, ReactiveFormsModule, TranslatePipe],
  templateUrl: './address-form.component.html',
  styleUrl: './address-form.component.scss',
})
export class AddressFormComponent {
  /** What is typed. A host can keep it for another form, and clear it after the claim. */
  readonly address = model('');
  /** A translation key. */
  readonly label = input('CertificateInfos.nftClaimInputPlaceholder');
  readonly placeholder = input('');
  readonly claim = output<string>();

  private readonly publicKey = new FormControl('', {
    nonNullable: true,
    validators: [Validators.required, CustomValidator.publicKeyValidator],
  });
  protected readonly claimForm = new FormGroup({ publicKey: this.publicKey });
  protected readonly verdict = toSignal(
    this.publicKey.valueChanges.pipe(map((value) => (!value ? 'empty' : this.publicKey.valid ? 'valid' : 'invalid'))),
    { initialValue: 'empty' },
  );

  constructor() {
    this.publicKey.valueChanges.subscribe((text) => this.address.set(text));
    effect(() => {
      if (this.address() !== this.publicKey.value) this.enter(this.address());
    });
  }

  protected async pastePublicKey(): Promise<void> {
    const text = await navigator.clipboard?.readText().catch(() => undefined);
    if (text !== undefined) this.enter(text.trim());
  }

  protected onClaimSubmit(): void {
    if (this.claimForm.valid) this.claim.emit(this.publicKey.value);
  }

  private enter(text: string): void {
    this.publicKey.reset();
    if (!text) return;
    this.publicKey.markAsDirty(); // the validator accepts anything in a pristine field
    this.publicKey.setValue(text);
  }
}
