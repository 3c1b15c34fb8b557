/*
 * Reads a script file chosen by a person into plain text with uniform line endings. `importScript`
 * checks the size, lets `readDocument` choose a reader by the name's ending, then checks the text
 * that came back. Word files go to the desktop host, PDF and EPUB to the backend, and plain text
 * is decoded here. Refusals made here travel as error messages that are keys of `FAULTS`, which
 * `importFailure` turns into words.
 */
import { readTextBytes } from '#shared/utils/guess-encoding.ts';
import { i18n, tr } from '#page/i18n/index.ts';
import * as audiobookRoutes from '#shared/wire/routes/audiobook.ts';
import { ApiError } from '../api/api-error.ts';
import { apiJson } from '../api/client.ts';
import { readChosen } from '../api/lost-file.ts';
import { getBridge } from '../bridge.ts';

export const SCRIPT_ACCEPT = '.txt,.md,.markdown,.doc,.docx,.pdf,.epub';

const MAX_BYTES = 16 * 1024 * 1024;
/**
 * Counted as string length before line endings are unified, so a CRLF counts as two; exactly
 * 1,000,000 still passes.
 */
const MAX_CHARACTERS = 1_000_000;

const FAULTS = {
  invalid_size: 'scriptEdit.invalid_size',
  desktop_required: 'scriptEdit.desktop_required',
  unsupported_file: 'scriptEdit.unsupported_file',
  invalid_text: 'scriptEdit.invalid_text',
  unknown_encoding: 'scriptEdit.unknown_encoding',
} as const;
export type ImportScriptFault = keyof typeof FAULTS;

async function readDocument(file: File): Promise<string> {
  // A name without a dot is taken whole, so "notes" ends in `unsupported_file`.
  switch (file.name.split('.').pop()?.toLowerCase()) {
    case 'doc':
    case 'docx': {
      const extract = getBridge()?.files.extractScript;
      if (!extract) throw fault('desktop_required');
      return extract({ name: file.name, data: await readChosen(file) });
    }
    case 'pdf':
    case 'epub': {
      // Only a single mark at the start of a line goes: "# One" becomes "One", but "## One" stays.
      const { text } = await apiJson(audiobookRoutes.unpack, { form: { file } });
      // Only a manuscript has headings; a script is read out as it stands.
      return typeof text === 'string' ? text.replaceAll(/^# (?=\S)/gm, '') : text;
    }
    case 'txt':
    case 'md':
    case 'markdown':
      return readText(new Uint8Array(await readChosen(file)));
    default:
      throw fault('unsupported_file');
  }
}

function readText(bytes: Uint8Array): string {
  const text = readTextBytes(bytes, i18n.language);
  if (text === undefined) throw fault('unknown_encoding');
  return text;
}

const fault = (code: ImportScriptFault) => new Error(code);

/** The text of a script in any of the accepted formats. Its own refusals carry an `ImportScriptFault` as message. */
export async function importScript(file: File): Promise<string> {
  // Checked first, so that an empty or oversized file is never read or uploaded.
  if (file.size === 0 || file.size > MAX_BYTES) throw fault('invalid_size');
  const text = await readDocument(file);
  if (typeof text !== 'string' || !text.trim() || text.length > MAX_CHARACTERS) throw fault('invalid_text');
  return text.replace(/\r\n?/g, '\n');
}

/** What to tell a person whose file could not be imported. */
export function importFailure(error: unknown): string {
  if (error instanceof ApiError) return error.detail;
  const code = error instanceof Error ? error.message : '';
  // `Object.hasOwn` keeps a message such as "toString" from matching an inherited property; any
  // unknown message gets the general text.
  return tr(Object.hasOwn(FAULTS, code) ? FAULTS[code as ImportScriptFault] : 'scriptEdit.import_failed');
}
