import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { IconComponent, type IconConfig } from '../../../core/ui/kit/icon.component';
import { getChainName } from '../signing/chain-utils';
import { ModalListWithIconComponent, type ModalListItem } from './modal-list-with-icon.component';
import { RefusalCrossComponent } from './refusal-cross.component';
import { RequestTextComponent } from './request-text.component';
import { siteLine, siteLogo } from './site';

const permissions = new Map([
  ['eth_sign', 'WalletConnect.v2.permissions.signMessage'],
  ['personal_sign', 'WalletConnect.v2.permissions.signMessage'],
  ['eth_signTypedData', 'WalletConnect.v2.permissions.signMessage'],
  ['eth_signTypedData_v3', 'WalletConnect.v2.permissions.signMessage'],
  ['eth_signTypedData_v4', 'WalletConnect.v2.permissions.signMessage'],
  ['eth_sendTransaction', 'WalletConnect.v2.permissions.sendTransaction'],
  ['eth_signTransaction', 'WalletConnect.v2.permissions.signTransaction'],
]);

/** An app can ask for anything. Words that are neither a chain nor a method would look like the wallet's own. */
const formOfChain = /^[-a-z\d]{3,8}:[-\w]{1,32}$/;
const formOfMethod = /^[a-z\d]{1,16}_[a-z\d]{1,32}(_v\d)?$/i;

const checkMark: IconConfig = { name: 'icon-check', backgroundColor: 'transparent', color: '#000', fontSize: 24 };

/** Shows what an app may ask for once it is connected, and asks whether it may connect. */
@Component({
  selector: 'app-session-proposal-modal',
  imports: [
    IconComponent,
    ModalHeaderComponent,
    ModalListWithIconComponent,
    RefusalCrossComponent,
    RequestTextComponent,
    TranslatePipe,
  ],
  templateUrl: './session-proposal-modal.component.html',
  styleUrl: './session-proposal-modal.component.scss',
})
export class SessionProposalModalComponent {
  readonly logo = input('');
  readonly website = input('');
  /** What the app calls itself. */
  readonly appName = input('');
  readonly isVerified = input(false);
  readonly methods = input<readonly string[]>([]);
  readonly chains = input<readonly string[]>([]);
  readonly unsupportedMethods = input<readonly string[]>([]);
  readonly unsupportedChains = input<readonly string[]>([]);
  readonly canApprove = input(false);

  readonly dialog = new DialogRef<boolean>();

  protected readonly headerConfig = computed<ModalHeaderConfig>(() => ({
    logo: siteLogo(this.logo()),
    title: 'WalletConnect.v2.titles.sessionProposal',
    subtitle: siteLine(this.website(), this.isVerified(), this.appName()),
  }));

  protected readonly modalList = computed<ModalListItem[]>(() => {
    const labels = new Set(this.getSupportedMethods().map(getPermissionLabelFromMethod));
    return [...labels].map((label) => ({ icon: checkMark, label }));
  });

  protected readonly warning: IconConfig = {
    name: 'icon-warning-light',
    backgroundColor: 'transparent',
    color: '#fff',
    fontSize: 24,
  };

  protected readonly missingChains = computed(() => {
    const chains = this.unsupportedChains().filter((chain) => formOfChain.test(chain));
    return chains.map(nameOfChain).join(', ');
  });
  protected readonly missingMethods = computed(() => {
    const methods = this.unsupportedMethods().filter((method) => formOfMethod.test(method));
    return methods.join(', ');
  });

  private getSupportedMethods(): string[] {
    const unsupported = new Set(this.unsupportedMethods());
    return this.methods().filter((method) => !unsupported.has(method));
  }
}

const getPermissionLabelFromMethod = (method: string): string => permissions.get(method) ?? method;

function nameOfChain(chain: string): string {
  const id = /^eip155:(\d+)$/.exec(chain)?.[1];
  return id ? getChainName(Number(id)) : chain;
}
