import { Component } from '@angular/core';
import { IonContent } from '@ionic/angular/ion-content';
import { ActionButtonComponent } from '../../core/ui/kit/action-button.component';
import type { IconConfig } from '../../core/ui/kit/icon.component';
import type { ListItemConfig } from '../../core/ui/kit/list/list-item.component';
import { ListComponent } from '../../core/ui/kit/list/list.component';
import { DescriptionComponent } from '../../core/ui/kit/page/description.component';
import { EmptyStateComponent } from '../../core/ui/kit/page/empty-state.component';
import { HeaderComponent } from '../../core/ui/kit/page/header.component';
import { TextAlignment, TitleComponent } from '../../core/ui/kit/page/title.component';

/** A developer's page at `/demo`, to try the parts of the redesigned screens. Nothing links to it. */
@Component({
  selector: 'app-demo',
  imports: [
    ActionButtonComponent,
    DescriptionComponent,
    EmptyStateComponent,
    HeaderComponent,
    IonContent,
    ListComponent,
    TitleComponent,
  ],
  templateUrl: './demo.page.html',
  styleUrl: './demo.page.scss',
})
export class DemoPage {
  protected readonly textAlignment = TextAlignment;

  protected readonly icon: IconConfig = {
    name: 'icon-chat',
    fontSize: 24,
    color: 'black',
    backgroundColor: 'var(--color-new-grey)',
  };
  protected readonly pictureIcon: IconConfig = {
    image: { url: 'assets/icon/ic_product.svg', height: '48px', width: '48px' },
    backgroundColor: 'var(--color-new-grey)',
  };
  protected readonly rows = Array.from({ length: 3 }, (): ListItemConfig => ({
    icon: { name: 'icon-nft', fontSize: 24, color: 'black', backgroundColor: null },
    title: 'title',
    highlightText: 'highlightText',
    subtitle: 'subtitle',
    actionIcon: 'link',
    action: () => alert('list item clicked'),
  }));

  protected readonly productName = 'Heure Lente 36';
  protected readonly productDescription =
    'Une montre automatique de 36 mm, pensée pour ceux qui ne comptent pas les minutes. Son boîtier est taillé dans un ' +
    'seul bloc d’acier recyclé, puis poli à la main pendant deux jours. Le cadran couleur de brume porte une petite ' +
    'seconde à six heures et des index posés un à un. À travers le fond de saphir, on voit battre un mouvement de 187 ' +
    'pièces, réglé dans cinq positions et à trois températures. La réserve de marche est de soixante-douze heures : ' +
    'posée le vendredi soir, la montre est encore à l’heure le lundi matin. Le bracelet en cuir de veau, tanné à ' +
    'l’écorce de chêne, se change sans outil et se patine avec les années. Étanche jusqu’à 50 mètres, elle ne craint ni ' +
    'la pluie ni la vaisselle. Chaque pièce est numérotée, signée par l’horlogère qui l’a assemblée, et peut être ' +
    'réparée dans notre atelier aussi longtemps qu’elle sera portée.';

  protected readonly actionButtonClicked = (): void => alert('button clicked');

  protected readonly higherOrderFunction = (text: string) => (): void => alert(`higher order function (text=${text})`);
  protected readonly greet = this.higherOrderFunction('hello world');
}
