import { Component, computed, input } from '@angular/core';
import { TranslatePipe } from '@ngx-translate/core';
import { DialogRef } from '@zerlinprivate/wallet-shared-components/frame';
import { ModalHeaderComponent, type ModalHeaderConfig } from '../../../core/ui/modal-header/modal-header.component';
import { getChainName } from './chain-name';
import { ModalListWithIconComponent, type ModalListItem } from './modal-list-with-icon.component';
import { siteLine, siteLogo } from './site';

const permissions: Partial<Record<string, string>> = {
  eth_sign: 'WalletConnect.v2.permissions.signMessage',
  personal_sign: 'WalletConnect.v2.permissions.signMessage',
  eth_signTypedData: 'WalletConnect.v2.permissions.signMessage',
  eth_signTypedData_v3: 'WalletConnect.v2.permissions.signMessage',
  eth_signTypedData_v4: 'WalletConnect.v2.permissions.signMessage',
  eth_sendTransaction: 'WalletConnect.v2.permissions.sendTransaction',
  eth_signTransaction: 'WalletConnect.v2.permissions.signTransaction',
};

/** Shows what an app may ask for once it is connected, and asks whether it may connect. */
@Component({
  selector: 'app-session-proposal-modal',
  imports: [ModalHeaderComponent, ModalListWithIconComponent, TranslatePipe],
  templateUrl: './session-proposal-modal.component.html',
})
export class SessionProposalModalComponent {
  readonly logo = input('');
  readonly website = input('');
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
    subtitle: siteLine(this.website(), this.isVerified()),
  }));

  protected readonly modalList = computed<ModalListItem[]>(() => {
    const supported = this.methods().filter((method) => !this.unsupportedMethods().includes(method));
    const labels = new Set(supported.map((method) => permissions[method] ?? method));
    return [...labels].map((label) => ({ icon: { name: 'icon-check' }, label }));
  });

  protected readonly unsupportedChainNames = computed(() => this.unsupportedChains().map(chainName).join(', '));
}

function chainName(chain: string): string {
  const id = /^eip155:(\d+)$/.exec(chain)?.[1];
  return id ? getChainName(Number(id)) : chain;
}
