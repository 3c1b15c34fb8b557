const LONGEST = 8192;
const SCHEME = /^[a-z][a-z\d+.-]*:/i;

/** The website that a person means by what they have typed. Throws when it is none. */
export function browserUrl(input: unknown): string {
  if (typeof input !== 'string' || input.trim() === '' || input.length > LONGEST) throw new Error('Invalid URL');
  const address = input.trim();
  const url = new URL(SCHEME.test(address) ? address : `https://${address}`);
  if (!['http:', 'https:'].includes(url.protocol) || url.username || url.password) {
    throw new Error('Only HTTP and HTTPS websites are supported');
  }
  return url.href;
}

export function isWebsite(address: string): boolean {
  try {
    browserUrl(address);
    return true;
  } catch {
    return false;
  }
}
