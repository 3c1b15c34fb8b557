/** The text of a file, by the same rule as the backend's for uploads: byte-order mark, UTF-8, then Windows-1252. */
export function decodeTextBytes(bytes: Uint8Array<ArrayBuffer>): string {
  const marked = encodingOfMark(bytes);
  if (marked) return new TextDecoder(marked).decode(bytes);
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return new TextDecoder('windows-1252').decode(bytes);
  }
}

function encodingOfMark([first, second, third]: Uint8Array): string | undefined {
  if (first === 0xef && second === 0xbb && third === 0xbf) return 'utf-8';
  if (first === 0xff && second === 0xfe) return 'utf-16le';
  if (first === 0xfe && second === 0xff) return 'utf-16be';
  return undefined;
}

export const readTextFile = async (file: Blob): Promise<string> =>
  decodeTextBytes(new Uint8Array(await file.arrayBuffer()));
