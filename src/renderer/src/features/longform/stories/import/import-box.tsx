/*
 * Turns pasted text into lines at the end of a story, cut either by a chosen rule or by the
 * speakers found in it. The text lives in the draft as importText, so typing leaves through
 * onChange and comes back as a prop, while the split mode, the character limit and the notice are
 * local state. Both ways end in append, which hands over the longer list and empties the text. The
 * way by speakers first waits for findSpeakers and can be stopped meanwhile.
 */
import { Square, Users } from 'lucide-react';
import { useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useOneRequest } from '#page/lib/hooks/use-one-request.ts';
import { buildAutoCast } from '#page/lib/longform/auto-cast.ts';
import type { LongformDraft, StoryTrack } from '#page/lib/longform/draft.ts';
import { findSpeakers } from '#page/lib/longform/find-speakers.ts';
import { DEFAULT_SPLIT_MODE, splitStoryText, type SplitMode } from '#page/lib/longform/story-import.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { newLine } from '../lines/change-lines.ts';
import { PastedText } from './pasted-text.tsx';
import { SplitPresetPicker } from './split-preset-picker.tsx';

interface ImportBoxProps {
  draft: LongformDraft;
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  onChange: (patch: Partial<LongformDraft>) => void;
  onBusy?: ((busy: boolean) => void) | undefined;
}

/** In which a script tells who speaks. */
const FORMS = ['stories.split_form_colon', 'stories.split_form_brackets', 'stories.split_form_quotes'] as const;

/** Pasted or imported text becomes lines here, with or without the speakers who are found in it. */
export function ImportBox({ draft, profiles, disabled, onChange, onBusy }: ImportBoxProps) {
  const { t } = useTranslation();
  const { importText, lines, cast } = draft;
  const [open, setOpen] = useState(importText !== '');
  // Whether there was text at the last render, so that the comparison below notices when it comes
  // or goes.
  const [filled, setFilled] = useState(open);
  const [preset, setPreset] = useState<SplitMode>(DEFAULT_SPLIT_MODE);
  const [charLimit, setCharLimit] = useState(500);
  const { run, stop, busy, failure, dismiss } = useOneRequest(onBusy, { isAwaited: true });
  const [notice, setNotice] = useState<{ text: string; of: LongformDraft['lines'] }>();
  // State set during render makes React render again before anything is drawn. When the text goes
  // from '' to 'abc', filled is false, turns true, and the box opens. When the text is emptied,
  // filled turns false but the box stays as it is, since the notice of what was added stands
  // inside it.
  if (filled !== (importText !== '')) {
    setFilled(!filled);
    if (!filled) setOpen(true);
  }
  // One character that isn't blank is enough. The test stops at the first, so a long text isn't
  // trimmed at each render.
  const idle = disabled || !/\S/.test(importText);

  function append(added: StoryTrack[], text: string, more: Partial<LongformDraft> = {}) {
    const next = [...lines, ...added];
    // One patch carries both, so no draft in between holds the new lines and the pasted text they
    // came from. What stands after the spread wins over it.
    onChange({ ...more, lines: next, importText: '' });
    // The notice is tied to this very array and shows while the draft still holds it. The next
    // edit that makes a new list hides it.
    setNotice({ text, of: next });
  }
  const castVoices = () =>
    run(async (signal) => {
      const names = cast.map(({ name }) => name);
      const spoken = await findSpeakers(importText, names, signal);
      // The waiting is over here. What changes the draft is handed back to the hook as a function.
      return () => {
        const { cast: members, tracks, speakers } = buildAutoCast(spoken, cast, profiles, draft.voice);
        // Without tracks the pasted text stays in the box, and the notice is tied to the list as
        // it stands.
        if (tracks.length === 0) {
          setNotice({ text: t('stories.autocastEmpty'), of: lines });
          return;
        }
        const added = tracks.map(({ text, character }) => newLine(text, { character }));
        const told = t('stories.autocastDone', { lines: tracks.length, count: speakers.length });
        // The cast goes in the same patch as the lines, whose characters refer to it.
        append(added, told, { cast: members });
      };
    });
  function split() {
    const pieces = splitStoryText(importText, preset, charLimit);
    append(
      pieces.map((text) => newLine(text)),
      t('stories.lines', { count: pieces.length }),
    );
  }

  return (
    <Disclosure label={t('stories.pasteSplit')} open={open} onOpenChange={setOpen} className="grid gap-3 pt-2 pb-4">
      <p className="text-muted-foreground">{t('stories.autocastHint')}</p>
      <PastedText
        text={importText}
        aria-label={t('stories.pasteSplit')}
        placeholder={[t('stories.splitPlaceholder'), ...FORMS.map((form) => t(form))].join('\n')}
        disabled={disabled}
        onType={(text) => onChange({ importText: text })}
      />
      <div className="flex flex-wrap items-center gap-2">
        <Button
          variant="outline"
          aria-busy={busy || undefined}
          disabled={idle}
          focusableWhenDisabled
          onClick={castVoices}
        >
          {busy ? <Spinner /> : <Users aria-hidden />}
          {t('stories.autocast')}
        </Button>
        {busy && (
          <Button variant="ghost" onClick={stop}>
            <Square aria-hidden />
            {t('common.stop')}
          </Button>
        )}
        <Button variant="outline" disabled={idle} onClick={split}>
          {t('stories.splitIntoTracks')}
        </Button>
        <SplitPresetPicker
          preset={preset}
          onPreset={setPreset}
          charLimit={charLimit}
          onCharLimit={setCharLimit}
          disabled={disabled}
        />
      </div>
      <p className="text-xs text-muted-foreground">{t('stories.splitModeHint')}</p>
      {failure && <PipelineFailure fallback={failure} onDismiss={dismiss} />}
      {notice?.of === lines && <output>{notice.text}</output>}
    </Disclosure>
  );
}
