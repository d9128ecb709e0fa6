import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ImportEncryptedMnemonic } from './import-encrypted-mnemonic.page';

@NgModule({
  imports: [ImportEncryptedMnemonic, RouterModule.forChild([{ path: '', component: ImportEncryptedMnemonic }])],
})
export class ImportEncryptedMnemonicModule {}
