import { existsSync } from 'node:fs';
import { isAbsolute } from 'node:path';
import type { FileFilter, Question, ShellDialogs, ShellWindow } from '../port.ts';
import { dialogOwner, showDialog, type Asker } from './dialog-program.ts';
import { notify } from './notification.ts';
import { askPortal, patternOf, type FileQuestion } from './portal.ts';

/** Stands in no path, while a line break may: an unpacked archive can bring such names. */
const BETWEEN_PATHS = '//';
const ZENITY_KIND = {
  file: [],
  files: ['--multiple', `--separator=${BETWEEN_PATHS}`],
  directory: ['--directory'],
  save: ['--save', '--confirm-overwrite'],
};
const KDIALOG_KIND = {
  file: ['--getopenfilename'],
  files: ['--multiple', '--separate-output', '--getopenfilename'],
  directory: ['--getexistingdirectory'],
  save: ['--getsavefilename'],
};

/** Nothing when the user closed or cancelled the dialog. */
async function choosePaths(question: FileQuestion): Promise<string[]> {
  try {
    return await askPortal(question);
  } catch {
    return askProgram(question);
  }
}

async function askProgram({ kind, title, start, filters = [], asker }: FileQuestion): Promise<string[]> {
  const named = filters.map(({ name, extensions }) => ({
    name,
    patterns: extensions.map((extension) => patternOf(extension, kind)).join(' '),
  }));
  const zenity = ['--file-selection', ...ZENITY_KIND[kind], `--title=${title}`];
  if (start) zenity.push(`--filename=${start}`);
  for (const { name, patterns } of named) zenity.push(`--file-filter=${name} | ${patterns}`);
  const kdialog = ['--title', title, ...KDIALOG_KIND[kind], start ?? '.'];
  if (named.length > 0) kdialog.push(named.map(({ name, patterns }) => `${name} (${patterns})`).join('\n'));
  const { program, accepted, output } = await showDialog(asker, zenity, kdialog);
  if (!accepted || !output) return [];
  if (kind !== 'files') return [output];
  return program === 'zenity' ? output.split(BETWEEN_PATHS) : pathsOfLines(output);
}

/**
 * KDialog puts each path on a line of its own, whatever breaks the path has itself. Its rest could pass for another
 * file, which nobody has chosen: then the whole answer is refused.
 */
function pathsOfLines(output: string): string[] {
  const lines = output.split('\n');
  const isWhole = (line: string) => isAbsolute(line) && existsSync(line) && !existsSync(`${line}\n`);
  if (!lines.every(isWhole)) throw new Error('A name with a line break makes the chosen files unclear');
  return lines;
}

/** Zenity has a button for yes and one for no; further ones answer like "no", but print their label. */
async function askQuestion(
  asker: Asker,
  { title, message, detail, buttons, preset, cancel }: Question,
): Promise<number> {
  const text = detail ? `${message}\n\n${detail}` : message;
  if (buttons.length === 1) {
    const notice = ['--error', '--no-markup', `--title=${title}`, `--text=${text}`, `--ok-label=${buttons[0]}`];
    const shown = showDialog(asker, notice, ['--title', title, '--error', text]);
    // There is nothing to answer: the desktop itself can say it, too.
    await shown.catch(async (error: unknown) => notify(title, detail ?? message).catch(() => Promise.reject(error)));
    return 0;
  }
  const accept = preset === cancel ? buttons.findIndex((_, at) => at !== cancel) : preset;
  const labels = { yes: buttons[accept] ?? '', no: buttons[cancel] ?? '' };
  const zenity = ['--question', '--no-markup', `--title=${title}`, `--text=${text}`];
  zenity.push(`--ok-label=${labels.yes}`, `--cancel-label=${labels.no}`);
  if (preset === cancel) zenity.push('--default-cancel');
  for (const [at, label] of buttons.entries()) {
    if (at !== accept && at !== cancel) zenity.push(`--extra-button=${label}`);
  }
  const kdialog = ['--title', title, '--yes-label', labels.yes, '--no-label', labels.no, '--yesno', text];
  const { accepted, output } = await showDialog(asker, zenity, kdialog);
  if (accepted) return accept;
  const extra = output ? buttons.indexOf(output) : -1;
  return extra >= 0 ? extra : cancel;
}

/** `name`: the application's, which titles what has no title of its own, and by which the desktop knows its windows. */
export function createDialogs(name: string): ShellDialogs {
  async function askFor<Answer>(window: ShellWindow | null, ask: (asker: Asker) => Promise<Answer>): Promise<Answer> {
    if (!window) return await ask({});
    const gone = new AbortController();
    const off = window.onClosed(() => gone.abort());
    try {
      // Whoever asks for a dialog does so in the window in front.
      return await ask({ window: await (await dialogOwner()).windowInFront(name), gone: gone.signal });
    } finally {
      off();
    }
  }
  const choose = (
    kind: FileQuestion['kind'],
    window: ShellWindow | null,
    { title = name, start, filters }: { title?: string; start?: string; filters?: FileFilter[] },
  ) => askFor(window, (asker) => choosePaths({ kind, title, start, filters, asker }));
  return {
    open: async (window, { pick, ...question }) => (await choose(pick, window, question))[0] ?? null,
    openFiles: (window, { multiple, ...question }) => choose(multiple ? 'files' : 'file', window, question),
    save: async (window, question) => (await choose('save', window, question))[0] ?? null,
    ask: (window, question) => askFor(window, (asker) => askQuestion(asker, question)),
  };
}
