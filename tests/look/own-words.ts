import { readdir, readFile } from 'node:fs/promises';
import { join } from 'node:path';
import { TRANSLATION_TARGET_LABELS } from '#page/lib/languages/language-codes.ts';
import { LANGUAGE_NAMES } from '#page/lib/languages/language-names.ts';
import { integrationCatalogue } from '#shared/config/integrations/catalogue.ts';
import { SHARED } from '#speech/gallery/community.ts';
import { MODELS } from '#speech/models/catalogue.ts';
import { flatten } from '../../scripts/translations/catalogue-texts.ts';
import { english } from '../../scripts/translations/english.ts';

const CONTENT = join(import.meta.dirname, '../media/version-0.1');

/** Names that no list holds, and what the machine that looks lacks. */
const MORE_NAMES = [
  'Apertium',
  'Built with Llama',
  'Canopy',
  'Current',
  'Faster Whisper',
  'Hearth',
  '/media/mara/Studio disk/Ondrelle data',
  'Hugging Face (official)',
  'Inter',
  'Kabyle',
  'Kyutai',
  'MLX Audio',
  'Meta AI',
  'Meta Llama 3.2 Community License',
  'Ondrelle Classic',
  'Ondrelle Original',
  // A character in the story that is looked at.
  'Narrator',
  'Orchid',
  'Pyannote',
  'React Flow attribution',
  'React Flow',
  'Signal',
  'Whisper Turbo',
  'apertium',
  'bookworm',
  'cloudflared',
  'cpu',
  'desk-assistant',
  'cmn-Hans',
  'cmn-Hant',
  'distilled',
  'ffmpeg',
  'haw',
  'kab',
  'linux',
  'mlx-community',
  'ngrok',
  'pyannote',
  'torch',
  'yt-dlp',
];

function* textsIn(value: unknown): Generator<string> {
  if (typeof value === 'object' && value !== null)
    for (const [key, one] of Object.entries(value)) {
      yield key;
      yield* textsIn(one);
    }
  if (typeof value !== 'string') return;
  // What the page keeps is a text in which there is JSON again.
  if (/^[[{]/.test(value)) {
    try {
      yield* textsIn(JSON.parse(value));
      return;
    } catch {
      // It only looks so.
    }
  }
  yield value;
  yield* value.split(/\n|\[.*?\]+|(?<=[.?!]) /);
  // What is read aloud is shown word by word.
  yield* value.split(/\s+/);
}

/** What people have written in the content that is looked at, and all names, the longest first. */
export async function readOwnWords(): Promise<string[]> {
  const files = (await readdir(CONTENT, { recursive: true })).filter((file) => file.endsWith('.json'));
  const own = new Set<string>();
  for (const file of files)
    for (const text of textsIn(JSON.parse(await readFile(join(CONTENT, file), 'utf8')))) own.add(text.trim());
  // States and kinds are written like the page's own texts.
  for (const text of flatten(english).values())
    if (!text.includes(' ')) for (const form of [text, text.toLowerCase()]) own.delete(form);
  for (const { label, licence } of MODELS) for (const name of [label, licence.license, licence.credit]) own.add(name);
  for (const { name, ref_text = name, pack } of SHARED) own.add(ref_text).add(pack === 'languages' ? name : ref_text);
  // The browser has names of its own only for languages that many speak.
  for (const row of LANGUAGE_NAMES.trim().split('\n')) own.add(row.split('=')[0]!);
  for (const label of TRANSLATION_TARGET_LABELS) own.delete(label);
  for (const { name } of integrationCatalogue) own.add(name);
  for (const name of MORE_NAMES) own.add(name);
  return [...own].filter((text) => /[a-z]{2}/i.test(text)).toSorted((one, other) => other.length - one.length);
}
