const CIPHER = 'AES-GCM';
const IV_BYTES = 12;
const KEY_BYTES = 32;

export const makeSealingKey = (): string => toBase64(crypto.getRandomValues(new Uint8Array(KEY_BYTES)));

export const isSealingKey = (text: string): boolean => /^[A-Za-z\d+/]{43}=$/.test(text);

/** Without the key nobody can read the text, or change it unnoticed. */
export async function seal(text: string, key: string): Promise<string> {
  const iv = crypto.getRandomValues(new Uint8Array(IV_BYTES));
  const sealed = await crypto.subtle.encrypt({ name: CIPHER, iv }, await load(key), new TextEncoder().encode(text));
  return toBase64(new Uint8Array([...iv, ...new Uint8Array(sealed)]));
}

/** Rejects what was sealed with another key, or has been changed since. */
export async function unseal(sealed: string, key: string): Promise<string> {
  const bytes = fromBase64(sealed);
  const iv = bytes.subarray(0, IV_BYTES);
  const text = await crypto.subtle.decrypt({ name: CIPHER, iv }, await load(key), bytes.subarray(IV_BYTES));
  return new TextDecoder().decode(text);
}

const load = (key: string) => crypto.subtle.importKey('raw', fromBase64(key), CIPHER, false, ['encrypt', 'decrypt']);

const toBase64 = (bytes: Uint8Array) => btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''));
const fromBase64 = (text: string) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0));
