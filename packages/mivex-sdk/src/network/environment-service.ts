import { environment, type Environment, type EnvironmentName } from '../data/environment.ts';
import { isBrowser, isNode } from '../helpers/host.ts';
import { required } from '../helpers/required.ts';

/** Chooses the servers and the chain. Services that chose the same name share one record. */
export class EnvironmentService {
  environment!: Environment;

  constructor() {
    this.setEnvFromProcessEnvOrWindow();
  }

  /** The environment that the global `mivexEnv` names, else `prod`. */
  setEnvFromProcessEnvOrWindow(): void {
    const { mivexEnv, process } = globalThis as { mivexEnv?: string; process?: { env: Record<string, string> } };
    const name = isBrowser ? mivexEnv : isNode ? process?.env['mivexEnv'] : undefined;
    this.swithEnv(name || 'prod');
    if (name) console.info(`environment is set from process.env to ${name}`);
  }

  swithEnv(name: string): Environment {
    required(Object.hasOwn(environment, name), `this env ${name} does not exist`);
    return this.setEnv(environment[name as EnvironmentName]);
  }

  setEnv(record: Environment): Environment {
    this.environment = record;
    return record;
  }

  /** Sets the node for all who use the same environment. */
  setProvider(provider: string): Environment {
    this.environment.defaultProvider = provider;
    return this.environment;
  }
}
