import { BookOpen } from 'lucide-react';
import { useEffect, useRef, useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { VoiceSelect } from '#page/components/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { saveLocalFile } from '#page/lib/files/save.ts';
import { tellSaved } from '#page/lib/files/tell-saved.ts';
import { useOneAction } from '#page/lib/hooks/use-one-action.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { TaughtWord } from '#shared/wire/taught-words.ts';
import { AddWordRow } from './add-word-row.tsx';
import {
  enableWord,
  exportWords,
  forgetWord,
  importWords,
  readWordFile,
  readWordsAgain,
  replacedEntry,
  teachWord,
  useTaughtWords,
  type NewWord,
} from './taught-words.ts';
import { TestSentenceRow } from './test-sentence-row.tsx';
import { WordFileRow } from './word-file-row.tsx';
import { WordList } from './word-list.tsx';

interface PendingImport {
  entries: unknown[];
  /** How many words are there already. */
  count: number;
}

/** Words that a voice gets wrong are taught here once. */
export function PronunciationSettings() {
  const { t } = useTranslation();
  const [scope, setScope] = useState<'language' | 'voice'>('language');
  const [voice, setVoice] = useState('');
  const speaker = scope === 'voice' ? voice : '';
  const ready = scope === 'language' || voice !== '';
  const known = useTaughtWords(speaker, ready);
  // Until a voice is chosen there are no words of its own.
  const words = (ready && known.data) || [];
  const isError = ready && known.isError;
  const profiles = useProfiles();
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
  const choose = (next: typeof scope, id = voice) => {
    if ((next === 'voice' ? id : '') !== speaker) setPending(undefined);
    setScope(next);
    setVoice(id);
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
      const name = scope === 'voice' ? 'pronunciation-voice-dictionary.json' : 'pronunciation-dictionary.json';
      const saved = await saveLocalFile(new Blob([text], { type: 'application/json' }), name);
      if ('path' in saved) tellSaved(saved);
    }, 'file');

  const failureAt = (place: string) =>
    failure?.name === place && (
      <div className="p-3">
        <PipelineFailure fallback={failure.reason} onDismiss={dismiss} />
      </div>
    );

  return (
    <SettingsSection title={t('pronunciation.title')} icon={<BookOpen />}>
      <SettingsRow
        id="pronunciation-overview"
        title={t('pronunciation.title')}
        titleHidden
        description={t('pronunciation.help')}
      >
        <Badge variant="secondary">{t('pronunciation.entries_count', { count: words.length })}</Badge>
      </SettingsRow>
      <SettingsRow
        id="pronunciation-scope"
        title={t('pronunciation.scope')}
        description={t('pronunciation.voice_note')}
      >
        <ToggleGroup
          aria-labelledby="pronunciation-scope"
          value={[scope]}
          onValueChange={([next]) => (next === 'language' || next === 'voice') && choose(next)}
        >
          <ToggleGroupItem value="language">{t('pronunciation.scope_language')}</ToggleGroupItem>
          <ToggleGroupItem value="voice">{t('pronunciation.scope_voice')}</ToggleGroupItem>
        </ToggleGroup>
        {scope === 'voice' && (
          <div className="w-56">
            <VoiceSelect
              value={voice}
              ariaLabel={t('pronunciation.voice_pick')}
              placeholder={t('pronunciation.voice_pick')}
              options={(profiles.data ?? []).map(({ id, name, image_url }) => ({
                value: id,
                label: name,
                imageUrl: image_url,
              }))}
              onChange={(id) => choose('voice', id)}
              menuPortal
            />
          </div>
        )}
      </SettingsRow>
      {isError && (
        <div className="p-3">
          <PipelineFailure fallback={describeError(known.error)} action={<RetryButton onClick={known.refetch} />} />
        </div>
      )}
      {scope === 'voice' && profiles.isError && (
        <div className="p-3">
          <PipelineFailure
            fallback={t('pronunciation.voices_error')}
            action={<RetryButton onClick={profiles.refetch} />}
          />
        </div>
      )}
      {known.isLoading && <SettingsRowsSkeleton label={t('common.loading')} />}
      {ready && words.length === 0 && (known.isSuccess || isError) && (
        <SettingsNote>{t('pronunciation.empty')}</SettingsNote>
      )}
      <WordList
        words={words}
        busy={busy}
        failureAt={failureAt}
        onEnable={(word, enabled) => void change(word.id, () => enableWord(word, enabled))}
        onForget={(word) => void change(word.id, () => forgetWord(word))}
      />
      <AddWordRow busy={busy} ready={ready} onAdd={teach} />
      {replaced?.speaker === speaker && (
        <ReplacedNote
          entry={replaced.entry}
          onUndo={() => {
            // The button goes with its note.
            document.getElementById('pronunciation-add')?.focus();
            void change('add', () => teachWord(replaced.entry, speaker));
          }}
        />
      )}
      {failureAt('add')}
      <TestSentenceRow words={words} speaker={speaker} revision={revision} />
      <WordFileRow
        disabled={busy || !ready}
        onExport={() => void exportNow()}
        onImport={(file) => void loadImport(file)}
      />
      {failureAt('file')}
      {pending && (
        <div role="group" className="flex flex-wrap items-center justify-end gap-2 px-4 py-3">
          <p className="min-w-48 flex-1">{t('pronunciation.import_replace_prompt', { count: pending.count })}</p>
          <Button variant="outline" disabled={busy} onClick={() => setPending(undefined)}>
            {t('common.cancel')}
          </Button>
          <Button variant="outline" disabled={busy} onClick={() => void importNow(pending.entries, false)}>
            {t('common.no')}
          </Button>
          <Button variant="destructive" disabled={busy} onClick={() => void importNow(pending.entries, true)}>
            {t('common.yes')}
          </Button>
        </div>
      )}
      {notice && <SettingsNote announced>{notice}</SettingsNote>}
    </SettingsSection>
  );
}

function ReplacedNote({ entry: { term, replacement }, onUndo }: { entry: TaughtWord; onUndo: () => void }) {
  const { t } = useTranslation();
  return (
    <div className="flex flex-wrap items-center justify-between gap-2 px-4 py-3">
      <output className="min-w-48 flex-1">{t('pronunciation.replaced', { term, replacement })}</output>
      <Button size="sm" variant="outline" onClick={onUndo}>
        {t('segmentEditing.undo')}
      </Button>
    </div>
  );
}
