/*
 * Lists the presets marked as demos as cards in a foldable list, where each can be previewed or
 * taken into the design draft. The presets come from usePersonalities and the draft from the
 * shared store, so the list keeps only its own open flag. That flag starts from whether the draft
 * has words, and falls to false when a card is used or a handed-over draft brings new words.
 */
import { ArrowRight, Headphones } from 'lucide-react';
import { useLayoutEffect, useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { AudioPreviewButton } from '#page/components/media/audio-preview-button.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Card } from '#page/components/ui/card.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { apiPath } from '#page/lib/api/urls.ts';
import { replaceRecipe } from '#page/lib/voices/design-draft.ts';
import { onDraftHandedOver, readDesignDraft, replaceDesign } from '#page/lib/voices/design-draft-store.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { mergeDescribedAttrs } from '#shared/utils/voice-attributes.ts';
import type { PersonalityPreset } from '#shared/wire/gallery.ts';
import { usePersonalities } from './personalities.ts';

function speakDemo({ script, attrs, language }: PersonalityPreset): void {
  const draft = readDesignDraft();
  // A demo without a script keeps the words already in the draft, so only the voice changes.
  const demo = replaceRecipe(draft, { text: script || draft.text, attrs: mergeDescribedAttrs(attrs) });
  replaceDesign(demo, language || 'Auto', true);
}

/**
 * Four empty places, each drawn as a skeleton. As the list isn't empty, the early return below
 * doesn't hide the section during loading.
 */
const USUAL_DEMOS = [null, null, null, null];

/** Finished voices with words of their own, to hear what designing can do. */
export function DemoVoices() {
  const { t } = useTranslation();
  const { data, isLoading } = usePersonalities();
  // Evaluated at the first render only: typing later doesn't fold the list. Text of nothing but
  // blanks counts as empty.
  const [open, setOpen] = useState(() => readDesignDraft().text.trim() === '');
  // Words that come with a voice, as the greeting of a new studio does, take the demos' place.
  useLayoutEffect(
    () =>
      onDraftHandedOver((former) => {
        // Read from the store at the time of the call, since this callback is registered once and
        // would keep the values of the first render.
        const { text } = readDesignDraft();
        // It only ever folds. A draft with blank text, or with the same words and another voice,
        // leaves the list as the user had it.
        if (text.trim() && text !== former.text) setOpen(false);
      }),
    [],
  );
  // Their room is kept until they are known.
  const demos = isLoading ? USUAL_DEMOS : (data?.filter(({ is_demo }) => is_demo) ?? []);
  // Reached with an empty list when the request failed or no preset is a demo: the whole section
  // goes, heading included.
  if (demos.length === 0) return null;
  return (
    <Disclosure
      open={open}
      onOpenChange={setOpen}
      label={
        <>
          <Headphones aria-hidden />
          {t('demo.hear_demo')}
        </>
      }
    >
      <ul className="grid gap-3 pt-2 pb-6 @min-[34rem]:grid-cols-2">
        {demos.map((demo, place) => (
          <li key={place}>
            <DemoCard demo={demo} onUse={() => setOpen(false)} />
          </li>
        ))}
      </ul>
    </Disclosure>
  );
}

/** Without a demo it only takes up its room. */
function DemoCard({ demo, onUse }: { demo: PersonalityPreset | null; onUse: () => void }) {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  if (!demo) return <Skeleton className="h-27.5 rounded-lg" />;
  return (
    <Card size="sm" className="h-full gap-1 px-4">
      <h3 dir="auto" className="text-base font-semibold text-page-start">
        {demo.name}
      </h3>
      <p dir="auto" className="flex-1 text-page-start text-muted-foreground">
        {demo.description}
      </p>
      <div className="flex items-center gap-2 pt-1">
        {demo.preview_url && (
          <AudioPreviewButton wave name={demo.name} src={apiPath(demo.preview_url)} source={`design-demo-${demo.id}`} />
        )}
        <Button
          variant="ghost"
          size="sm"
          className="flush-end ms-auto"
          aria-label={t('common.named', { action: t('demo.preset_use'), name: demo.name })}
          disabled={isGenerating}
          onClick={() => {
            speakDemo(demo);
            // Needed beside the draft listener, which ignores unchanged words: a demo without a
            // script would otherwise leave the list open.
            onUse();
          }}
        >
          {t('demo.preset_use')}
          <ArrowRight aria-hidden className="rtl:-scale-x-100" />
        </Button>
      </div>
    </Card>
  );
}
