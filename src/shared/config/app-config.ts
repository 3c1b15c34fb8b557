import file from '../../../config/app.json' with { type: 'json' };

export interface AppConfig {
  productName: string;
  appId: string;
  ports: { backend: number; web: number; development: number };
}

/** The configuration that host and page are built with; a wrong value stops the start. */
export function checkAppConfig(config: AppConfig): AppConfig {
  const fail = (text: string): never => {
    throw new TypeError(`config/app.json: ${text}`);
  };
  for (const key of ['productName', 'appId'] as const)
    if (typeof config[key] !== 'string' || !config[key].trim()) fail(`${key} must be a non-empty string`);
  const { backend, web, development } = config.ports;
  for (const [key, port] of Object.entries({ backend, web, development }))
    if (!Number.isInteger(port) || port < 1 || port > 65535) fail(`ports.${key} must be an integer from 1 to 65535`);
  if (new Set([backend, web, development]).size < 3) fail('default ports must be distinct');
  const proxy = development + 1;
  if (proxy > 65535 || proxy === backend || proxy === web)
    fail('ports.development + 1 is reserved for the private development proxy');
  return config;
}

export const appConfig = checkAppConfig(file);
export const PRODUCT_NAME = appConfig.productName;
export const APP_ID = appConfig.appId;
export const DEFAULT_BACKEND_PORT = appConfig.ports.backend;
export const DEFAULT_WEB_PORT = appConfig.ports.web;
/** The private development proxy listens right after the development server. */
export const DEVELOPMENT_PORT = appConfig.ports.development;
