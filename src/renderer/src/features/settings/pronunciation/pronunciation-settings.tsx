/*
 * Puts together the settings for taught words: whose words are meant, the list, the form for a new
 * one, a test sentence and the import and export of files. The chosen scope and voice come down to
 * one speaker, empty where no voice is meant. useTaughtWords reads the words of that speaker and
 * useWordChanges does the work on them. Failures carry the name of the place where they arose and
 * are shown there, while a replaced word and a waiting import get rows of their own.
 */
import { BookOpen } from 'lucide-react';
import { useState } from 'react';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsRowsSkeleton } from '#page/components/settings/settings-rows-skeleton.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Badge } from '#page/components/ui/badge.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { VoiceSelect } from '#page/components/voices/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';
import type { TaughtWord } from '#shared/wire/taught-words.ts';
import { AddWordRow } from './add-word-row.tsx';
import { useTaughtWords } from './taught-words.ts';
import { TestSentenceRow } from './test-sentence-row.tsx';
import { useWordChanges } from './use-word-changes.ts';
import { WordFileRow } from './word-file-row.tsx';
import { WordList } from './word-list.tsx';

/** Words that a voice gets wrong are taught here once. */
export function PronunciationSettings() {
  const { t } = useTranslation();
  const [scope, setScope] = useState<'language' | 'voice'>('language');
  const [voice, setVoice] = useState('');
  // The picked voice stays in its state while the scope is language, so a switch back finds it
  // still chosen. What is read and changed goes by speaker, not by voice.
  const speaker = scope === 'voice' ? voice : '';
  // False while the scope is voice and none is picked. The speaker is then empty just as in the
  // language scope, so without this flag a word meant for one voice would be taught to them all.
  const ready = scope === 'language' || voice !== '';
  const known = useTaughtWords(speaker, ready);
  // Until a voice is chosen there are no words of its own.
  const words = (ready && known.data) || [];
  // A query that is switched off still gives back what is cached under its key. Without a picked
  // voice that is the key of the shared words, so their error would show up here if ready were not
  // asked.
  const isError = ready && known.isError;
  const profiles = useProfiles();
  // Takes the words as they are shown now: they are the state before a change, from which a
  // replaced entry is found, and their number decides whether an import has to ask first.
  const changes = useWordChanges(speaker, words);
  const { busy, failure, dismiss, replaced, pending } = changes;

  // The toggle passes just the scope and keeps the voice picked before; the voice menu passes
  // both.
  const choose = (next: typeof scope, id = voice) => {
    // Compares the speaker that is about to be with the present one. Going from voice 'a' to the
    // language scope changes it from 'a' to none, so a waiting import is dropped: its count was
    // taken from the words of 'a', and an answer given now would send the file to somebody else.
    if ((next === 'voice' ? id : '') !== speaker) changes.dropImport();
    setScope(next);
    setVoice(id);
  };

  // Gives false for a place that did not fail, which React draws as nothing. The names come from
  // useWordChanges: 'add', 'file', or the id of a word, which is why the list is handed the
  // function and not a finished row.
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
        onEnable={(word, enabled) => void changes.enable(word, enabled)}
        onForget={(word) => void changes.forget(word)}
      />
      <AddWordRow busy={busy} ready={ready} onAdd={changes.teach} />
      {replaced && (
        <ReplacedNote
          entry={replaced}
          onUndo={() => {
            // The button goes with its note.
            document.getElementById('pronunciation-add')?.focus();
            // Teaches the old entry through the same path as a new word, so a failure shows at
            // 'add'.
            void changes.restore(replaced);
          }}
        />
      )}
      {failureAt('add')}
      <TestSentenceRow words={words} speaker={speaker} revision={changes.revision} />
      <WordFileRow
        disabled={busy || !ready}
        onExport={() => void changes.exportNow()}
        onImport={(file) => void changes.loadImport(file)}
      />
      {failureAt('file')}
      {pending && (
        <ImportQuestion
          count={pending.count}
          busy={busy}
          onCancel={changes.dropImport}
          onImport={(replace) => void changes.importNow(pending.entries, replace)}
        />
      )}
      {changes.notice && <SettingsNote announced>{changes.notice}</SettingsNote>}
    </SettingsSection>
  );
}

/**
 * Takes the entry that is gone, not the new one, so the text names the replacement that undo would
 * bring back. The output element is a live region, by which screen readers hear of it without the
 * focus moving there.
 */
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

interface ImportQuestionProps {
  /** How many words are there already. */
  count: number;
  /**
   * Locks the three buttons while a change runs, so the same entries are not sent twice.
   */
  busy: boolean;
  /**
   * Leaves the words as they are and forgets the file; no request is made.
   */
  onCancel: () => void;
  /**
   * Called by both "no" and "yes", with false and true: "no" still imports the file and just does
   * not ask for a replacement. Cancel is the way out without an import.
   */
  onImport: (replace: boolean) => void;
}

/** Whether the words of a file take the place of those that are there. */
function ImportQuestion({ count, busy, onCancel, onImport }: ImportQuestionProps) {
  const { t } = useTranslation();
  return (
    <div role="group" className="flex flex-wrap items-center justify-end gap-2 px-4 py-3">
      <p className="min-w-48 flex-1">{t('pronunciation.import_replace_prompt', { count })}</p>
      <Button variant="outline" disabled={busy} onClick={onCancel}>
        {t('common.cancel')}
      </Button>
      <Button variant="outline" disabled={busy} onClick={() => onImport(false)}>
        {t('common.no')}
      </Button>
      <Button variant="destructive" disabled={busy} onClick={() => onImport(true)}>
        {t('common.yes')}
      </Button>
    </div>
  );
}
