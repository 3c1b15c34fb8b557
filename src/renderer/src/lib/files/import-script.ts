import { decodeTextBytes } from '#shared/utils/decode-text.ts';
import { apiJson } from '../api/client.ts';
import { getBridge } from '../bridge.ts';

export const SCRIPT_ACCEPT = '.txt,.md,.markdown,.doc,.docx,.pdf,.epub';

const MAX_BYTES = 16 * 1024 * 1024;
const MAX_CHARACTERS = 1_000_000;

export type ImportScriptFault = 'invalid_size' | 'desktop_required' | 'unsupported_file' | 'invalid_text';

async function readDocument(file: File): Promise<string> {
  switch (file.name.split('.').pop()?.toLowerCase()) {
    case 'doc':
    case 'docx': {
      const extract = getBridge()?.files.extractScript;
      if (!extract) throw fault('desktop_required');
      return extract({ name: file.name, data: await file.arrayBuffer() });
    }
    case 'pdf':
    case 'epub': {
      const body = new FormData();
      body.append('file', file);
      return (await apiJson<{ text: string }>('/audiobook/import', { method: 'POST', body })).text;
    }
    case 'txt':
    case 'md':
    case 'markdown':
      return decodeTextBytes(new Uint8Array(await file.arrayBuffer()));
    default:
      throw fault('unsupported_file');
  }
}

const fault = (code: ImportScriptFault) => new Error(code);

/** The text of a script in any of the accepted formats. Its own refusals carry an `ImportScriptFault` as message. */
export async function importScript(file: File): Promise<string> {
  if (file.size === 0 || file.size > MAX_BYTES) throw fault('invalid_size');
  const text = await readDocument(file);
  if (typeof text !== 'string' || !text.trim() || text.length > MAX_CHARACTERS) throw fault('invalid_text');
  return text.replace(/\r\n?/g, '\n');
}
