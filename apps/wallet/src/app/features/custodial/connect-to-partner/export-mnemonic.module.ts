import { NgModule } from '@angular/core';
import { RouterModule } from '@angular/router';
import { ExportMnemonicHomeComponent } from './export-mnemonic-home.component';

@NgModule({
  imports: [ExportMnemonicHomeComponent, RouterModule.forChild([{ path: '', component: ExportMnemonicHomeComponent }])],
})
export class ExportMnemonicModule {}
