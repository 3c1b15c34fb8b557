/*
 * Searches `/proc` for processes by a text, and reads the parent and state of each one found.
 */
import { readdirSync, readFileSync } from 'node:fs';

const read = (pid: string, file: string) => {
  try {
    return readFileSync(`/proc/${pid}/${file}`, 'utf8');
  } catch {
    // A process may end between the listing and the reading, or its files may be closed to this
    // user.
    return '';
  }
};

export interface Process {
  pid: number;
  parent: number;
  command: string;
}

/** Every living process that was started with this text in its command line or its environment. */
export function processesWith(text: string): Process[] {
  return readdirSync('/proc')
    .filter((name) => /^\d+$/.test(name) && Number(name) !== process.pid)
    .flatMap((pid) => {
      const command = read(pid, 'cmdline');
      if (!command.includes(text) && !read(pid, 'environ').includes(text)) return [];
      // The name stands in parentheses and may itself hold spaces or parentheses, so everything up
      // to the last ") " goes: `7 (a) b) S 1` leaves `S 1`.
      const [state, parent] = read(pid, 'stat')
        .replace(/^.*\) /s, '')
        .split(' ');
      // Z has ended and only waits to be collected by its parent; X is dead.
      if (state === undefined || state === 'Z' || state === 'X') return [];
      return [{ pid: Number(pid), parent: Number(parent), command: command.replaceAll('\0', ' ').trim() }];
    });
}
