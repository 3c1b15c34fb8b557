import { statSync } from 'node:fs';
import { homedir } from 'node:os';
import { isAbsolute, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { Refusal } from '../refusal.ts';
import { say } from '../texts.ts';

/** As it was typed, or copied from a file manager: with quotes around it, or as an address. */
function toPath(typed: string) {
  const bare = /^"(.+)"$|^'(.+)'$/.exec(typed)?.slice(1).find(Boolean) ?? typed;
  if (/^~[/\\]/.test(bare)) return join(homedir(), bare.slice(2));
  if (!/^file:/i.test(bare)) return bare;
  try {
    return fileURLToPath(bare);
  } catch {
    throw new Refusal(422, say('This address names no file on this computer'));
  }
}

/** The path of a file that somebody has named. */
export function requireFile(typed: string): string {
  const path = toPath(typed);
  if (!isAbsolute(path)) throw new Refusal(422, say('Enter the full path of the file, from the root of the disk'));
  const found = statSync(path, { throwIfNoEntry: false });
  if (!found) throw new Refusal(404, say('There is no file at {{path}}', { path }));
  if (!found.isFile()) throw new Refusal(422, say('{{path}} is not a file', { path }));
  return path;
}
