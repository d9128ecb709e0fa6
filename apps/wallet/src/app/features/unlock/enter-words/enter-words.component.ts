import { Component, computed, output, signal, viewChild, type OnDestroy } from '@angular/core';
import { IonSearchbar } from '@ionic/angular/ion-searchbar';
import { TranslatePipe } from '@ngx-translate/core';
import { wordlist } from '@scure/bip39/wordlists/english';
import { addIcons } from 'ionicons';
import { pricetagOutline } from 'ionicons/icons';
import { isValidPhrase } from '../../../core/account/word-list';
import { ChosenWordsComponent } from './chosen-words.component';

/** How many words a recovery phrase may have. Nearly all have twelve. */
const lengths = [12, 15, 18, 21, 24];

/** Takes a recovery phrase word by word. */
@Component({
  selector: 'app-enter-words',
  imports: [ChosenWordsComponent, IonSearchbar, TranslatePipe],
  templateUrl: './enter-words.component.html',
  styleUrl: './enter-words.component.scss',
})
export class EnterWordsComponent implements OnDestroy {
  /** Emits at each change of the words: the phrase once it is valid, else undefined. */
  readonly phraseChange = output<string | undefined>();

  protected readonly seed = signal<readonly string[]>([]);
  protected readonly query = signal('');
  protected readonly wordsList = computed(() => getList(this.query()));
  protected readonly validMnemonic = computed(() => isValidPhrase(this.seed().join(' ')));
  protected readonly isFull = computed(() => this.seed().length === lengths.at(-1));
  protected readonly missing = computed(
    () => lengths.find((length) => length >= this.seed().length)! - this.seed().length,
  );

  private readonly searchbar = viewChild.required(IonSearchbar);

  constructor() {
    addIcons({ pricetagOutline });
  }

  ngOnDestroy(): void {
    this.seed.set([]);
  }

  protected itemSelected(word: string): void {
    this.change([...this.seed(), word]);
    this.query.set('');
    void this.searchbar().setFocus();
  }

  protected delete(): void {
    this.change(this.seed().slice(0, -1));
  }

  private change(words: readonly string[]): void {
    this.seed.set(words);
    this.phraseChange.emit(this.validMnemonic() ? words.join(' ') : undefined);
  }
}

/** The words that begin with the letters that were typed: a keyboard adds a space to what it completes. */
function getList(query: string): readonly string[] {
  // First to capitals, as a Turkish keyboard has "ı" and "İ".
  const letters = query
    .normalize('NFKD')
    .toUpperCase()
    .replace(/[^A-Z]/g, '');
  const start = letters.toLowerCase();
  return start ? wordlist.filter((word) => word.startsWith(start)) : [];
}
