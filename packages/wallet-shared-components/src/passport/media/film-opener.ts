/** Opens YouTube's page of a film. An app provides it if YouTube's player refuses to play inside the app's own page. */
export abstract class FilmOpener {
  abstract open(url: string): unknown;
}
