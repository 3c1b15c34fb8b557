/*
 * Asks for the books in which one voice takes part, with saved projects and open drafts side by
 * side. Ada is put as main voice, in a voice cast, on a cast member and on a single line, and the
 * order of the names is checked too.
 */
import { expect, test } from 'vitest';
import { booksWithVoice } from '#page/lib/longform/books-with-voice.ts';
import { blankLongformDraft, type LongformDraft, type ProjectMode } from '#page/lib/longform/draft.ts';

const draft = (given: Partial<LongformDraft>): LongformDraft => ({ ...blankLongformDraft(), ...given });
const project = (id: string, mode: ProjectMode, given: Partial<LongformDraft>) => ({
  id,
  name: id,
  mode,
  updatedAt: 0,
  draft: draft({ ...given, projectId: id }),
});

test('a voice is found wherever it has a part, and an open book that is saved counts once', () => {
  const line = { id: 'l', character: '', text: 'Hi', profileId: 'ada' };
  const saved = [
    project('Narrated', 'audiobook', { voice: 'ada' }),
    project('Cast', 'audiobook', { voiceCast: { Ann: 'ada' } }),
    project('Played', 'stories', { cast: [{ id: 'a', name: 'Ann', profileId: 'ada' }] }),
    project('One line', 'stories', { lines: [line] }),
    project('Another voice', 'stories', { voice: 'ben' }),
  ];
  // The open audiobook is the saved 'Narrated', known by its projectId; the stories draft belongs
  // to none of the saved ones and comes first, under its title.
  const open = {
    stories: draft({ title: 'Not saved yet', lines: [line] }),
    audiobook: draft({ projectId: 'Narrated', voice: 'ada' }),
  };
  const names = booksWithVoice('ada', saved, open).map(({ name }) => name);
  expect(names).toEqual(['Not saved yet', 'Narrated', 'Cast', 'Played', 'One line']);
});
