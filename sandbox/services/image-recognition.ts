import { deployment } from '@zerlin/deployment';
import { Service } from '../server.ts';

const { productId, deviceId } = deployment.imageRecognition;

const fields = {
  productID: productId,
  userName: 'postman',
  index: '',
  longitude: '5.7297030',
  latitude: '45.188788',
  deviceID: deviceId,
  accuracy: '22.1',
};

/** Recognises a product in a photo. It can't see, so a test says what the next photos show. */
export class ImageRecognition extends Service {
  /** The certificate of the product in the photos; undefined while none is recognised. */
  product?: { certificateId?: string | number; passphrase?: string };

  constructor() {
    super();
    this.on('POST', '/zerlinLink', async ({ body }) => {
      const { file, ...rest } = body instanceof FormData ? Object.fromEntries(body) : {};
      if (JSON.stringify(rest) !== JSON.stringify(fields)) throw new Error('The form has other fields');
      if (!(file instanceof File) || file.name !== 'img.jpg') throw new Error('The form has no picture');
      const size = sizeOfJpeg(Buffer.from(await file.arrayBuffer()));
      if (size !== '1500 × 937') throw new Error(`The picture has the size ${size}`);
      return this.product ? { returnCode: 0, variable_data: JSON.stringify(this.product) } : { returnCode: 1 };
    });
  }

  override calm(): void {
    super.calm();
    this.product = undefined;
  }
}

/** Reads the frame header: its marker and length, a byte for the colour depth, the height and the width. */
function sizeOfJpeg(picture: Buffer): string {
  const header = picture.indexOf(Buffer.from([0xff, 0xc0, 0, 17]));
  if (header < 0) throw new Error('The picture is no JPEG');
  return `${picture.readUInt16BE(header + 7)} × ${picture.readUInt16BE(header + 5)}`;
}
