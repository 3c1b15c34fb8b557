/*
 * Sends a typed sentence to the backend and shows what the taught words make of it. One effect
 * waits for a pause in the typing, asks, and keeps either the result or the failure. It runs again
 * when the text, the language, the speaker or the revision changes, so teaching a word refreshes
 * the answer for a sentence that is already there. The languages to choose from are drawn from the
 * words themselves.
 */
import { useEffect, useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError, isAbortError } from '#page/lib/api/api-error.ts';
import { EVERY_LANGUAGE, type SpokenText, type TaughtWord } from '#shared/wire/taught-words.ts';
import { scopeOf, testWords } from './taught-words.ts';
import { joinSentences } from '#shared/utils/join-sentences.ts';

/**
 * Milliseconds without a change before the backend is asked: four letters typed 100 ms apart cause
 * one request, not four.
 */
const QUIET_MS = 250;

interface TestSentenceRowProps {
  words: readonly TaughtWord[];
  /** The voice that is meant, or none. */
  speaker: string;
  /** Grows with each change of the words. */
  revision: number;
}

/** Shows while a sentence is being typed how it would be spoken. */
export function TestSentenceRow({ words, speaker, revision }: TestSentenceRowProps) {
  const { t } = useTranslation();
  const [text, setText] = useState('');
  const [language, setLanguage] = useState(EVERY_LANGUAGE);
  const [result, setResult] = useState<SpokenText>();
  const [failure, setFailure] = useState('');

  useEffect(() => {
    // Belongs to this run of the effect alone. Its signal cancels the request and also tells a
    // late answer that it has been overtaken.
    const stop = new AbortController();
    const blank = !text.trim();
    const test = async () => {
      try {
        // Blank text is not sent; the undefined clears what the last sentence left behind.
        const spoken = blank ? undefined : await testWords(text, language, speaker, stop.signal);
        // An answer to an older text may arrive after the cleanup and must not overwrite that of a
        // newer one.
        if (stop.signal.aborted) return;
        setResult(spoken);
        setFailure('');
      } catch (error) {
        // Being cancelled is the normal end of an overtaken request, so it is not shown as a
        // failure.
        if (stop.signal.aborted || isAbortError(error)) return;
        // The old result would otherwise stand beside the failure as if it belonged to the present
        // text.
        setResult(undefined);
        setFailure(describeError(error));
      }
    };
    // Blank text does not wait, so the result goes as soon as the field is emptied.
    const timer = setTimeout(() => void test(), blank ? 0 : QUIET_MS);
    return () => {
      // Stops a request that has not been sent yet; the abort below stops one that is under way.
      clearTimeout(timer);
      stop.abort();
    };
  }, [text, language, speaker, revision]);

  // The chosen language is added to those of the words, so it stays in the menu even when its last
  // word is forgotten or another speaker has none in it. EVERY_LANGUAGE is taken out because it
  // has a first entry of its own. Words in 'fr', 'de' and 'fr' give 'de' and 'fr'.
  const codes = new Set([...words.map(scopeOf), language].filter((code) => code && code !== EVERY_LANGUAGE));
  const languages = [
    { value: EVERY_LANGUAGE, label: t('pronunciation.global') },
    ...[...codes].sort().map((code) => ({ value: code, label: code })),
  ];
  // A test for every language sends no language at all, so the hint appears as soon as one enabled
  // word belongs to a certain language. Disabled words do not count.
  const leavesOut =
    language === EVERY_LANGUAGE && words.some((word) => word.enabled && scopeOf(word) !== EVERY_LANGUAGE);
  return (
    <SettingsRow
      id="pronunciation-test"
      title={t('pronunciation.test_label')}
      description={leavesOut && t('pronunciation.test_global_hint')}
      className="min-h-0 pb-2"
      below={
        <div className="grid gap-2">
          <div className="flex flex-wrap gap-2">
            <Select<string> items={languages} value={language} onValueChange={(code) => code && setLanguage(code)}>
              <SelectTrigger aria-label={t('pronunciation.test_language')} className="min-w-36">
                <SelectValue />
              </SelectTrigger>
              <SelectContent>
                <SelectItems items={languages} />
              </SelectContent>
            </Select>
            <Input
              className="w-auto flex-[1_1_14rem]"
              aria-label={t('pronunciation.test_label')}
              placeholder={t('pronunciation.test_placeholder')}
              value={text}
              onValueChange={setText}
            />
          </div>
          <output className="wrap-anywhere text-muted-foreground empty:hidden">
            {result?.changed && (
              <>
                {t('pronunciation.test_result')}{' '}
                <strong dir="auto" className="text-base font-semibold text-foreground">
                  {result.substituted}
                </strong>
              </>
            )}
            {result?.changed === false && t('pronunciation.test_nochange')}
          </output>
          {failure && (
            <PipelineFailure
              fallback={joinSentences([t('pronunciation.test_error'), failure])}
              onDismiss={() => setFailure('')}
            />
          )}
        </div>
      }
    />
  );
}
