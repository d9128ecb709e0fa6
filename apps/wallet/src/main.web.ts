// The web edition opens with a certificate's link. This first file holds little more than the SDK, which reads the
// certificate while the code that will show it is still being downloaded.
import { linkedCertificate } from './load-app.web'; // first, so that downloads start before the SDK's code runs
import { connect, shareMemory } from '@zerlin/zerlinjs/connect';
import { readEarly } from './app/features/certificates/reading/early-read';

shareMemory(); // the wallet that shows the certificate needn't read its brand again
if (linkedCertificate) readEarly(connect, linkedCertificate);
