/*
 * Offers two ways to fill a story that has no lines: an empty first line, or a sample. The first
 * is left to onAdd; the second parses a sample script, builds a cast with voices for it and sends
 * the result through onChange as one patch.
 */
import { Plus } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { buildAutoCast } from '#page/lib/longform/auto-cast.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { sampleText } from '#page/lib/longform/sample-text.ts';
import { parseScript } from '#page/lib/longform/speakers/parse-script.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { newLine } from './lines/change-lines.ts';

interface NewStoryProps {
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  onChange: (patch: Partial<LongformDraft>) => void;
  onAdd: () => void;
}

/**
 * Title, project, cast and lines are replaced, while the other fields of the draft stay as they
 * are. It runs at the click and not while drawing, so the sample follows the language and the
 * profiles of that moment.
 */
function sampleStory(profiles: readonly VoiceProfile[]): Partial<LongformDraft> {
  const spoken = parseScript(sampleText('story'), { narrators: [tr('stories.speakerNone')] });
  // The cast starts from an empty list. The tracks name characters of the cast made in this same
  // call, so both have to go into one patch.
  const { cast, tracks } = buildAutoCast(spoken, [], profiles);
  return {
    title: sampleText('story_title'),
    projectId: null,
    cast,
    lines: tracks.map(({ text, character }) => newLine(text, { character })),
  };
}

/** The ways to begin. */
export function NewStory({ profiles, disabled, onChange, onAdd }: NewStoryProps) {
  const { t } = useTranslation();
  return (
    <section className="grid justify-items-start gap-1 pt-6 pb-8">
      <h2 className="text-xl font-semibold">{t('stories.newStory')}</h2>
      <p className="text-muted-foreground">{t('stories.emptyText')}</p>
      <div className="mt-4 flex flex-wrap gap-2">
        <Button size="lg" disabled={disabled} onClick={onAdd}>
          <Plus aria-hidden />
          {t('stories.addFirst')}
        </Button>
        <Button
          variant="outline"
          size="lg"
          disabled={disabled}
          title={t('audiobook.load_sample_hint')}
          onClick={() => onChange(sampleStory(profiles))}
        >
          {t('audiobook.load_sample')}
        </Button>
      </div>
    </section>
  );
}
