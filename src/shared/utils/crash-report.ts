/**
 * Condenses the dump that Python's fault handler prints when machine code fails. A dump can hold thousands of frames
 * of libraries; a report has room for the few that say where it happened.
 */

/** The innermost frames of the faulting thread say what failed, whoever they belong to. */
const INNER_FRAMES = 3;
const LIBRARY_ONLY_FRAMES = 6;

const HEADER = /^(?:Fatal Python error:|Windows fatal exception:)/;
const SECTION = /^(?:Current thread\b|Thread\b|Stack \(most recent call first\))/;
const FRAME = /^File "(.*)", line (\d+) in (.+)$/;
const REPEAT = /^\[Previous line repeated (\d+) more times?\]$/;
const ELISION = /^… (\d+) more frames?$/;
const END = 'Extension modules:';

export interface DumpFrame {
  text: string;
  /** The same place as one short text, for summaries. */
  place: string;
  library: boolean;
  repeats: number;
}
/** Frames that an earlier pass left out. */
export interface DumpElision {
  elided: number;
}
export interface DumpSection {
  title: string;
  faulting: boolean;
  entries: (DumpFrame | DumpElision)[];
}
export interface NativeDump {
  header: string;
  sections: DumpSection[];
}

export const isDumpHeader = (line: string): boolean => HEADER.test(line.trim());
export const isDumpEnd = (line: string): boolean => line.trim().startsWith(END);

/** A frame's path without the install folders before it, and whether it belongs to a library. */
export function describeFramePath(path: string): { path: string; library: boolean } {
  const plain = path.replaceAll('\\', '/');
  if (plain.startsWith('<') || plain.startsWith('…/')) return { path, library: true };
  const prefix =
    /\/(?:site|dist)-packages\//.exec(plain) ?? /\/lib\/python3[\d.]*\//i.exec(plain) ?? /\/Lib\//.exec(plain);
  if (prefix) {
    const rest = plain.slice(prefix.index + prefix[0].length);
    return /^(?:backend|dedirarur)\//.test(rest)
      ? { path: rest, library: false }
      : { path: `…/${rest}`, library: true };
  }
  return { path: /(?:^|\/)((?:backend|dedirarur)\/.*)$/.exec(plain)?.[1] ?? plain, library: false };
}

const isFrame = (entry: DumpFrame | DumpElision | undefined): entry is DumpFrame =>
  entry !== undefined && 'text' in entry;

/** The last dump in the text: an earlier one belongs to an earlier attempt. */
export function parseNativeDump(text: string): NativeDump | null {
  const lines = text.split(/\r?\n/).map((line) => line.trim());
  const start = lines.findLastIndex(isDumpHeader);
  if (start < 0) return null;
  const sections: DumpSection[] = [];
  for (const line of lines.slice(start + 1)) {
    if (isDumpEnd(line)) break;
    if (SECTION.test(line)) {
      sections.push({ title: line, faulting: !line.startsWith('Thread'), entries: [] });
      continue;
    }
    const entries = sections.at(-1)?.entries;
    if (!entries) continue;
    const previous = entries.at(-1);
    const frame = FRAME.exec(line);
    const repeat = REPEAT.exec(line);
    const elision = ELISION.exec(line);
    if (frame) {
      const { path, library } = describeFramePath(frame[1]!);
      const shown = `  File "${path}", line ${frame[2]} in ${frame[3]}`;
      if (isFrame(previous) && previous.text === shown) previous.repeats++;
      else entries.push({ text: shown, place: `${path}:${frame[2]} in ${frame[3]}`, library, repeats: 0 });
    } else if (repeat && isFrame(previous)) previous.repeats += Number(repeat[1]);
    else if (elision) entries.push({ elided: Number(elision[1]) });
  }
  return { header: lines[start]!, sections };
}

/** A section's lines with the frames that `keep` accepts, and a count in place of each stretch left out. */
export function renderSection(section: DumpSection, keep: (index: number, frame: DumpFrame) => boolean): string[] {
  const lines = [section.title];
  let dropped = 0;
  const flush = () => {
    if (dropped > 0) lines.push(`  … ${dropped} more frame${dropped === 1 ? '' : 's'}`);
    dropped = 0;
  };
  let index = 0;
  for (const entry of section.entries) {
    if (!isFrame(entry)) dropped += entry.elided;
    else if (keep(index++, entry)) {
      flush();
      lines.push(entry.text);
      if (entry.repeats > 0) lines.push(`  [Previous line repeated ${entry.repeats} more times]`);
    } else dropped += 1 + entry.repeats;
  }
  flush();
  return lines;
}

const faultingSection = (dump: NativeDump) => dump.sections.find((section) => section.faulting) ?? dump.sections[0];
const firstOwnFrame = (section: DumpSection) => section.entries.filter(isFrame).find((frame) => !frame.library);

/** The dump in a few lines, or an empty text. An excerpt of an excerpt is the same excerpt. */
export function nativeCrashExcerpt(text: string): string {
  const dump = parseNativeDump(text);
  if (!dump) return '';
  const faulting = faultingSection(dump);
  const lines = [dump.header];
  if (faulting) {
    const own = firstOwnFrame(faulting) !== undefined;
    lines.push(
      ...renderSection(faulting, (index, frame) =>
        own ? index < INNER_FRAMES || !frame.library : index < LIBRARY_ONLY_FRAMES,
      ),
    );
  }
  // Such a fault is often two threads that touch one model.
  for (const section of dump.sections) {
    if (section === faulting) continue;
    const own = firstOwnFrame(section);
    lines.push(...renderSection(section, (index, frame) => index === 0 || frame === own));
  }
  return lines.join('\n').trim();
}

/** The fault and its place in one line, or an empty text. */
export function nativeFaultSummary(text: string): string {
  const dump = parseNativeDump(text);
  if (!dump) return '';
  const section = faultingSection(dump);
  const first = section?.entries.find(isFrame);
  if (!section || !first) return dump.header;
  const own = firstOwnFrame(section);
  return `${dump.header} at ${first.place}${own && own !== first ? ` (from ${own.place})` : ''}`;
}
