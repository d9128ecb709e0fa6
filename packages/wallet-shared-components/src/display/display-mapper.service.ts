import { Injectable } from '@angular/core';
import { poapNFTToEventDisplay, poapToCertificateDetails, poapToCertificateListItem } from './badge';
import { brandDisplayMapper } from './brand';
import { certificateDisplayMapper } from './certificate-mappers';
import { eventDisplayMapper } from './event-display';
import { mapEnrichedNotification } from './notification';
import { productListDisplayMapper } from './product-list-item';

/** Turns what the SDK and the badge service give into records for display. No mapper throws on bad content. */
@Injectable({ providedIn: 'root' })
export class DisplayMapperService {
  readonly brandDisplayMapper = brandDisplayMapper;
  readonly eventDisplayMapper = eventDisplayMapper;
  readonly certificateDisplayMapper = certificateDisplayMapper;
  readonly poapCertificateDisplayMapper = poapToCertificateDetails;
  readonly poapListCertificateDisplayMapper = poapToCertificateListItem;
  readonly poapToEventDisplayMapper = poapNFTToEventDisplay;
  readonly productListDisplayMapper = productListDisplayMapper;
  readonly mapEnrichedNotification = mapEnrichedNotification;
}
