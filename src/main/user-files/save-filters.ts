import type { FileFilter } from '#shell/port.ts';

const ALL_FILES: FileFilter = { name: 'All files', extensions: ['*'] };

/** What is saved has its form already, so the dialog never offers another one. */
export function saveFiltersFor(name: string): FileFilter[] {
  const extension = /^.+\.([a-z0-9]{1,8})$/is.exec(name)?.[1]?.toLowerCase();
  return extension ? [{ name: extension.toUpperCase(), extensions: [extension] }, ALL_FILES] : [ALL_FILES];
}
