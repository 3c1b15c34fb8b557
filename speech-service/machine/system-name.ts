import { readFileSync } from 'node:fs';
import { release } from 'node:os';

/** As people know it, where the system tells. */
export function systemName(): string {
  try {
    const [, name] = /^PRETTY_NAME="?([^"\n]+)/m.exec(readFileSync('/etc/os-release', 'utf8')) ?? [];
    return name ?? release();
  } catch {
    return release();
  }
}
