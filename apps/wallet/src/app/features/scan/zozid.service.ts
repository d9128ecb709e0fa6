import { HttpClient } from '@angular/common/http';
import { Injectable, inject } from '@angular/core';
import { map, type Observable } from 'rxjs';
import * as v from 'valibot';
import { environment } from '../../../environments/environment';
import { parseReply } from '../../core/platform/requests';

const ZozidReply = v.looseObject({ returnCode: v.number(), variable_data: v.optional(v.unknown()) });

/** The certificate of a recognised product, as a JSON text. */
const ZozidCertificate = v.pipe(
  v.string(),
  v.parseJson(),
  v.looseObject({
    certificateId: v.union([v.number(), v.pipe(v.string(), v.digits())]),
    passphrase: v.pipe(v.string(), v.nonEmpty()),
  }),
);
export type ZozidCertificate = v.InferOutput<typeof ZozidCertificate>;

/** The service refuses a form without them. */
const fixedFields = {
  productID: environment.zozid.productId,
  userName: 'postman',
  index: '',
  longitude: '5.7297030',
  latitude: '45.188788',
  deviceID: environment.zozid.deviceId,
  accuracy: '22.1',
};

/** Recognises a product in a photo. */
@Injectable({ providedIn: 'root' })
export class ZozidService {
  private readonly http = inject(HttpClient);

  /** Uploads a JPEG. Emits the product's certificate, or undefined if the product was not recognised. */
  sendPhoto(picture: Blob): Observable<ZozidCertificate | undefined> {
    const form = new FormData();
    form.set('file', picture, 'img.jpg');
    for (const [name, value] of Object.entries(fixedFields)) form.set(name, value);
    return this.http.post<unknown>(`${environment.zerlinshareUrl}/zozidlink/zerlinLink`, form).pipe(
      map((reply) => {
        const { returnCode, variable_data } = parseReply(ZozidReply, reply);
        const certificate = v.safeParse(ZozidCertificate, variable_data);
        return returnCode === 0 && certificate.success ? certificate.output : undefined;
      }),
    );
  }
}
