import { Service } from '../server.ts';

/** Reads the serial number in a photo of a product. It can't see, so a test says what the next photos show. */
export class OcrService extends Service {
  /** The link of the product in the photos; undefined while no serial number is readable. */
  deeplink?: string;

  constructor() {
    super();
    this.on('POST', '/ocrSerialNumber', ({ body }) => {
      const photo = body instanceof FormData && body.get('file');
      const hasPhoto = photo instanceof File && photo.type === 'image/jpeg' && photo.size > 0;
      return hasPhoto ? { deeplink: this.deeplink } : Response.json({ error: 'No photo' }, { status: 400 });
    });
  }

  override calm(): void {
    super.calm();
    this.deeplink = undefined;
  }
}
