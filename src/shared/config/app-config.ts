/*
 * Checks the application's JSON configuration as soon as it is imported and gives out its values
 * as constants, so a bad value throws before any importer runs.
 */
import file from '../../../config/app.json' with { type: 'json' };

export interface AppConfig {
  productName: string;
  appId: string;
  ports: { backend: number; web: number; devServer: number };
}

/** The configuration that host and page are built with; a wrong value stops the start. */
export function checkAppConfig(config: AppConfig): AppConfig {
  const fail = (text: string): never => {
    throw new TypeError(`config/app.json: ${text}`);
  };
  const name = (key: 'productName' | 'appId') => {
    // Read as unknown, because the declared type proves nothing about the JSON at run time.
    const value: unknown = config[key];
    return typeof value === 'string' && value.trim() ? value.trim() : fail(`${key} must be a non-empty string`);
  };
  const port = (key: keyof AppConfig['ports']) => {
    // The ?. lets a missing ports object end in the message below instead of a bare property
    // error.
    const value: unknown = config.ports?.[key];
    return typeof value === 'number' && Number.isInteger(value) && value >= 1 && value <= 65535
      ? value
      : fail(`ports.${key} must be an integer from 1 to 65535`);
  };
  const checked = {
    productName: name('productName'),
    appId: name('appId'),
    ports: { backend: port('backend'), web: port('web'), devServer: port('devServer') },
  };
  const ports = Object.values(checked.ports);
  if (new Set(ports).size < ports.length) fail('default ports must be distinct');
  // The port after the dev server's must be free as well: 65535 fails because 65536 is no port,
  // and 5000 fails if another port is 5001.
  const proxy = checked.ports.devServer + 1;
  if (proxy > 65535 || ports.includes(proxy)) fail(`port ${proxy} is reserved for the private development proxy`);
  return checked;
}

const config = checkAppConfig(file);
export const PRODUCT_NAME = config.productName;
export const DEFAULT_BACKEND_PORT = config.ports.backend;
export const DEFAULT_DEV_SERVER_PORT = config.ports.devServer;
/**
 * The check above has already proved this sum to be in range and unused by the other ports.
 */
export const DEFAULT_DEV_PROXY_PORT = DEFAULT_DEV_SERVER_PORT + 1;
