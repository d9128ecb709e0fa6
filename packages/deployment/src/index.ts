import type { Deployment } from './deployment.ts';
import { production } from './production.ts';
import { sandbox } from './sandbox.ts';

// JSON of the edition's settings, written into the bundle by `npm run build`. Every other build is one for the sandbox:
// angular.json defines this as undefined, so that the build leaves out what is for production. A server that uses the
// SDKs sets it as a global, with the few settings that it needs.
declare const PRODUCTION_SETTINGS: string | undefined;

export const deployment: Deployment =
  typeof PRODUCTION_SETTINGS === 'undefined' ? sandbox : production(JSON.parse(PRODUCTION_SETTINGS));

export type { Deployment, MakerService, Network, RoomsDeployment } from './deployment.ts';
