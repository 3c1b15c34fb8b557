import { dirname, join, sep } from 'node:path';
import { absolutePath, hostFile } from '#main/files/host-file.ts';
import { exists } from '#main/files/paths.ts';
import { fallbackCopy } from '#main/life/fallback-copy.ts';
import { FILM_ENDINGS, SOUND_ENDINGS } from '#shared/utils/media-endings.ts';
import { growing } from '#shared/utils/stored.ts';
import type { FileAnswer, FileFilter, Shell } from '#shell/port.ts';

/** Dialogs know files by their endings alone. Other media types are called as their ending is. */
const ENDINGS: Record<string, readonly string[]> = {
  'audio/*': SOUND_ENDINGS,
  'video/*': FILM_ENDINGS,
  'application/x-subrip': ['srt'],
  'image/jpeg': ['jpeg', 'jpg'],
  'text/plain': ['txt'],
};

/** What a page's field for files accepts, and a way to everything else: names may lack their ending. */
export function filtersOf(accept: string, locale: string): FileFilter[] {
  const kinds = accept.toLowerCase().split(/[\s,]+/);
  const endings = kinds
    .filter(Boolean)
    .flatMap((kind) => (kind.startsWith('.') ? kind.slice(1) : (ENDINGS[kind] ?? kind.split('/').slice(1))));
  if (endings.length === 0) return [];
  const { fittingFiles, allFiles } = fallbackCopy(locale);
  return [
    { name: fittingFiles, extensions: [...new Set(endings)] },
    { name: allFiles, extensions: ['*'] },
  ];
}

/** Files are opened in the same dialogs of the desktop as they are saved. */
export function fileFieldAnswer({ app, dialogs }: Pick<Shell, 'app' | 'dialogs'>): FileAnswer {
  /** What is needed next often lies beside what was opened last, also on another day. */
  const last = hostFile(join(app.path('userData'), 'opened-folder.json'), growing({ path: absolutePath }));
  return async (window, { label, accept, multiple }) => {
    const before = last.value?.path;
    const folder = before && (await exists(before).catch(() => false)) ? before : app.path('home');
    const files = await dialogs.openFiles(window, {
      multiple,
      ...(label && { title: label }),
      start: folder + sep,
      filters: filtersOf(accept, app.locale()),
    });
    const path = files[0] && dirname(files[0]);
    // It is only a convenience.
    if (path && path !== before) last.write({ path }).catch(() => {});
    return files;
  };
}
