/*
 * Checks the bundled cloud configuration as soon as this module is loaded and hands it out as one
 * frozen object. Any deviation throws a TypeError that names the faulty field but not its value,
 * so an importer never gets a half-checked configuration.
 */
import file from '../../../config/account.json' with { type: 'json' };

const ENVIRONMENT_NAMES = ['prod', 'dev', 'local'] as const;
const ENDPOINT_NAMES = ['issuer', 'accountApi', 'syncApi', 'dashboard'] as const;

export type EnvironmentName = (typeof ENVIRONMENT_NAMES)[number];
export type CloudEndpoints = Readonly<Record<(typeof ENDPOINT_NAMES)[number], string>>;

export interface AccountConfig {
  readonly schemaVersion: 1;
  /** How old a sign-in in the browser may be to count for the application too. */
  readonly browserSessionMaxAgeSeconds: number;
  readonly environments: Readonly<Record<EnvironmentName, CloudEndpoints & { readonly clientId: string }>>;
}

/**
 * URL.hostname keeps the brackets of an IPv6 address.
 */
const LOOPBACK = ['localhost', '127.0.0.1', '[::1]'];

/**
 * TypeScript doesn't narrow types after a bare call of this constant, so write "return fail(...)"
 * where later lines need the narrowed type.
 */
const fail = (path: string): never => {
  throw new TypeError(`config/account.json: invalid ${path}`);
};

/**
 * Equal counts and every key present together rule out extra fields, provided that the keys hold
 * no duplicates.
 */
const hasExactly = (value: unknown, keys: readonly string[]): value is Record<string, unknown> =>
  typeof value === 'object' &&
  value !== null &&
  !Array.isArray(value) &&
  Object.keys(value).length === keys.length &&
  keys.every((key) => Object.hasOwn(value, key));

function isEndpoint(value: unknown, local: boolean): boolean {
  // A closing slash is refused because paths such as "/app-check" are appended as plain text.
  if (typeof value !== 'string' || value !== value.trim() || value.endsWith('/') || !URL.canParse(value)) return false;
  const { protocol, hostname, username, password } = new URL(value);
  const secure = protocol === 'https:' || (local && protocol === 'http:' && LOOPBACK.includes(hostname));
  // Tests the text itself, since a bare "?" or "#" at the end leaves URL.search and URL.hash
  // empty.
  return secure && !username && !password && !/[?#]/.test(value);
}

function deepFreeze<Value>(value: Value): Value {
  if (typeof value === 'object' && value !== null) for (const part of Object.values(value)) deepFreeze(part);
  return Object.freeze(value);
}

/** Reads the cloud's addresses strictly, so that a slip in them ends the build and not somebody's sign-in. */
export function parseAccountConfig(input: unknown): AccountConfig {
  if (!hasExactly(input, ['schemaVersion', 'browserSessionMaxAgeSeconds', 'environments'])) return fail('root fields');
  const { schemaVersion, browserSessionMaxAgeSeconds: age, environments } = input;
  if (schemaVersion !== 1) fail('schemaVersion');
  // From one minute to 30 days, which is 2,592,000 seconds, both included.
  if (typeof age !== 'number' || !Number.isInteger(age) || age < 60 || age > 30 * 86_400)
    fail('browserSessionMaxAgeSeconds');
  if (!hasExactly(environments, ENVIRONMENT_NAMES)) return fail('environments');
  for (const name of ENVIRONMENT_NAMES) {
    const environment = environments[name];
    const path = `environments.${name}`;
    if (!hasExactly(environment, [...ENDPOINT_NAMES, 'clientId'])) return fail(path);
    const local = name === 'local';
    for (const endpoint of ENDPOINT_NAMES) if (!isEndpoint(environment[endpoint], local)) fail(`${path}.${endpoint}`);
    const { clientId } = environment;
    if (typeof clientId !== 'string' || !(/^\d{6,32}$/.test(clientId) || (local && clientId === '')))
      fail(`${path}.clientId`);
  }
  // The copy keeps the caller's own object from being frozen; the cast rests on the checks above.
  return deepFreeze(structuredClone(input) as unknown as AccountConfig);
}

export const ACCOUNT_CONFIG = parseAccountConfig(file);
