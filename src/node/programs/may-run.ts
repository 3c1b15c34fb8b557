import { accessSync, constants } from 'node:fs';

/** Whether there is such a program, which this user may run. */
export function mayRun(path: string): boolean {
  try {
    accessSync(path, constants.X_OK);
    return true;
  } catch {
    return false;
  }
}
