import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ImportCustodialMnemonic } from './import-custodial-mnemonic.page';

@NgModule({
  imports: [ImportCustodialMnemonic, RouterModule.forChild([{ path: '', component: ImportCustodialMnemonic }])],
})
export class ImportCustodialMnemonicModule {}
