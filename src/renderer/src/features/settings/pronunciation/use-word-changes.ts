import { useEffect, useRef, useState } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import type { TaughtWord } from '#shared/wire/taught-words.ts';
import {
  enableWord,
  exportWords,
  forgetWord,
  importWords,
  readWordFile,
  readWordsAgain,
  replacedEntry,
  teachWord,
  type NewWord,
} from './taught-words.ts';

interface PendingImport {
  entries: unknown[];
  /** How many words are there already. */
  count: number;
}

/** What can be done with the words of a voice, or of every voice where the speaker is empty. */
export function useWordChanges(speaker: string, words: readonly TaughtWord[]) {
  const { t } = useTranslation();
  /** Each by its place: the id of a word, or one of the rows below them. */
  const { run, busy, failure, dismiss } = useOneAction();
  const [notice, setNotice] = useState('');
  const [revision, setRevision] = useState(0);
  const [pending, setPending] = useState<PendingImport>();
  const [replaced, setReplaced] = useState<{ entry: TaughtWord; speaker: string }>();
  const shownSpeaker = useRef(speaker);
  useEffect(() => void (shownSpeaker.current = speaker), [speaker]);

  const change = (place: string, work: () => Promise<unknown>) =>
    run(async () => {
      setNotice('');
      setReplaced(undefined);
      await work();
      setRevision((before) => before + 1);
      await readWordsAgain();
    }, place);
  const teach = async (word: NewWord) => {
    const taught = !(await change('add', () => teachWord(word, speaker)));
    const entry = taught && replacedEntry(word, words, speaker);
    if (entry) setReplaced({ entry, speaker });
    return taught;
  };

  const importNow = (entries: unknown[], replace: boolean) =>
    change('file', async () => {
      const { imported } = await importWords(entries, replace, speaker);
      setPending(undefined);
      setNotice(t('pronunciation.import_done', { count: imported }));
    });
  const loadImport = async (file: File) => {
    setNotice('');
    dismiss();
    const entries = await file.text().then(readWordFile, () => null);
    // The words of the file were meant for whoever was chosen when it was picked.
    if (shownSpeaker.current !== speaker) return;
    if (!entries) await run(() => Promise.reject(new Error(t('pronunciation.import_error'))), 'file');
    else if (words.length > 0) setPending({ entries, count: words.length });
    else await importNow(entries, false);
  };
  const exportNow = () =>
    run(async () => {
      setNotice('');
      const text = JSON.stringify(await exportWords(speaker), null, 2);
      const name = speaker ? 'pronunciation-voice-dictionary.json' : 'pronunciation-dictionary.json';
      const saved = await saveLocalFile(new Blob([text], { type: 'application/json' }), name);
      if ('path' in saved) tellSaved(saved);
    }, 'file');

  return {
    busy,
    failure,
    dismiss,
    notice,
    /** Grows with each change. */
    revision,
    /** The word that the last one took the place of. */
    replaced: replaced?.speaker === speaker ? replaced.entry : undefined,
    teach,
    restore: (entry: TaughtWord) => change('add', () => teachWord(entry, speaker)),
    enable: (word: TaughtWord, enabled: boolean) => change(word.id, () => enableWord(word, enabled)),
    forget: (word: TaughtWord) => change(word.id, () => forgetWord(word)),
    /** An import that waits until somebody says what becomes of the words that are there. */
    pending,
    dropImport: () => setPending(undefined),
    importNow,
    loadImport,
    exportNow,
  };
}
