import { InjectionToken } from '@angular/core';
import type { Doubt } from '../display/authenticity';

export type AuthorDoubt = () => Doubt | undefined;

/**
 * Why the author of what is shown may not be genuine. The page of a product provides it, for all that opens over the page:
 * the frames of the dialogs show it. It can change while they are open.
 */
export const AuthorDoubt = new InjectionToken<AuthorDoubt>('AuthorDoubt');
