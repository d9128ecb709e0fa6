type PhoneSettings = Record<'BRANCH_KEY' | 'BRANCH_HOSTS' | 'MAKER_DOMAIN' | 'PUSH_IOS_KEY', string>;

/**
 * What Xcode asks for. Gradle takes the key and the hosts of the deep-link service from here, too, and the version from
 * package.json.
 */
export function phoneSettingsOf(
  version: string,
  { BRANCH_KEY, BRANCH_HOSTS, MAKER_DOMAIN, PUSH_IOS_KEY }: PhoneSettings,
): string {
  // With a fourth digit, a build number could be that of a later version.
  if (!/^\d+(\.\d{1,3}){2}$/.test(version)) {
    throw new Error(`The version in apps/wallet/package.json is "${version}", and not three numbers such as 2.317.0`);
  }
  const [major, minor, patch] = version.split('.').map(Number) as [number, number, number];
  const [host, alternateHost] = BRANCH_HOSTS.split(' ');
  return `BRANCH_KEY = ${BRANCH_KEY}
BRANCH_HOST = ${host}
BRANCH_ALTERNATE_HOST = ${alternateHost}
MAKER_DOMAIN = ${MAKER_DOMAIN}
PUSH_IOS_KEY = ${PUSH_IOS_KEY}
MARKETING_VERSION = ${version}
CURRENT_PROJECT_VERSION = ${major * 1e6 + minor * 1e3 + patch}
`;
}
