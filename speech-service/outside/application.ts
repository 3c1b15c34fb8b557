import { type Asking, askJson } from './http-client.ts';

/** A place where the application answers this service, and nobody else. */
export interface ApplicationAddress {
  url: string;
  token: string;
}

export const askApplication = ({ url, token }: ApplicationAddress, path: string, asking: Asking = {}) =>
  askJson(url + path, { ...asking, headers: { ...asking.headers, authorization: `Bearer ${token}` } });
