import { Plus } from 'lucide-react';
import { Button } from '#page/components/ui/button.tsx';
import { tr, useTranslation } from '#page/i18n/index.ts';
import { NARRATOR_ID } from '#page/lib/longform/cast.ts';
import type { LongformDraft } from '#page/lib/longform/draft.ts';
import { SAMPLE_STORY_CAST, SAMPLE_STORY_LINES, SAMPLE_STORY_NAME } from '#page/lib/longform/sample-story.ts';
import type { VoiceProfile } from '#shared/wire/voices.ts';
import { newLine } from './lines/change-lines.ts';

interface NewStoryProps {
  profiles: readonly VoiceProfile[];
  disabled: boolean;
  onChange: (patch: Partial<LongformDraft>) => void;
  onAdd: () => void;
}

const sampleStory = (profiles: readonly VoiceProfile[]): Partial<LongformDraft> => ({
  title: SAMPLE_STORY_NAME,
  projectId: null,
  cast: SAMPLE_STORY_CAST.map((member, at) => ({
    ...member,
    ...(member.id === NARRATOR_ID && { name: tr('stories.speakerNone') }),
    profileId: profiles[at % profiles.length]?.id ?? null,
  })),
  lines: SAMPLE_STORY_LINES.map(({ id, text }) => newLine(text, { character: id })),
});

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
