import type { Service } from '../service.ts';
import { withoutValues } from '../texts.ts';
import type { TranslatedFilm } from './ask-model.ts';

/** A film goes on without the lines that have no translation, and later somebody asks why they are missing. */
export function noteUntranslated({ journal }: Service, film: TranslatedFilm, target: string): TranslatedFilm {
  const { lines } = film;
  const first = lines.findIndex(({ error }) => error !== undefined);
  if (first >= 0) {
    const count = lines.filter(({ error }) => error !== undefined).length;
    const why = withoutValues(lines[first]!.error!) ?? 'for another reason';
    journal.write(
      `No translation into ${target} for ${count} of ${lines.length} lines, from line ${first + 1}: ${why}`,
    );
  }
  return film;
}
