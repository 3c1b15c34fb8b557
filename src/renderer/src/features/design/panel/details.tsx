/*
 * Shows the details of the voice and lets each be chosen by hand, with the seed as the last row.
 * The values come from the shared draft, where both the description reader and these controls
 * write them. A press on an option goes through pickDetail, which can clear another category that
 * doesn't go with it, while the seed goes through editVoice. The closed section sums up the
 * details that are set.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { Dices, SlidersHorizontal } from 'lucide-react';
import { useId, useState } from 'react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { Input } from '#page/components/ui/input.tsx';
import { ToggleGroup, ToggleGroupItem } from '#page/components/ui/toggle-group.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { toast } from '#page/lib/toast.ts';
import { editVoice, pickDetail, setDetails } from '#page/lib/voices/design-draft.ts';
import { changeDesignDraft, readDesignDraft, useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { CATEGORIES, MAX_SEED, pickDesignSeed, type VoiceCategory } from '#shared/utils/voice-attributes.ts';
import { detailLabel } from '#page/speech/voices/detail-label.ts';

/**
 * Object.keys is typed as plain strings, hence the cast. The order of the keys in CATEGORIES is
 * also the order of the rows.
 */
const categories = Object.keys(CATEGORIES) as VoiceCategory[];

/** Every detail of the voice, read from the description or chosen here. */
export function Details() {
  const { t } = useTranslation();
  const attrs = useDesignDraft((draft) => draft.attrs);
  // Only the values are kept from the pairs. If none is set, the joined text is empty and the
  // heading falls back to the label for an automatic voice, while the section still lists every
  // category.
  const summary = setDetails(attrs).map(([, value]) => detailLabel(t, value));
  return (
    <DisclosureSection
      icon={<SlidersHorizontal aria-hidden />}
      title={t('clone.details')}
      meta={
        <span className="text-xs" title={joinFacts(summary)}>
          {joinFacts(summary) || t('clone.identity_auto')}
        </span>
      }
    >
      <div className="grid grid-cols-[6.25rem_minmax(0,1fr)] gap-y-2">
        {categories.map((category) => (
          <Category key={category} category={category} value={attrs[category]} />
        ))}
        <Seed />
      </div>
    </DisclosureSection>
  );
}

function Category({ category, value }: { category: VoiceCategory; value: string }) {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  const heading = useId();
  const pick = (next: string) => {
    // The pick starts from the draft as it is at the press, not as it was last rendered. The write
    // below replaces the draft with this result whole, so nothing asynchronous may come between
    // the two, or a change made meanwhile would be lost.
    const { draft, clearedCategory } = pickDetail(readDesignDraft(), category, next);
    changeDesignDraft(() => draft);
    // The cleared detail may sit in another row, where its change is easily missed, so it is named
    // in a message.
    if (clearedCategory) toast.info(t('clone.vd_exclusive_cleared', { cleared: t(`clone.cat_${clearedCategory}`) }));
  };
  // The group works with a list though only one option is held. Pressing the option that is
  // already on gives an empty list, and the default then puts the current value back: with 'Auto'
  // on, a press on 'Auto' still calls pick('Auto') and the row never ends up without a choice.
  return (
    <>
      <span id={heading} className="pt-0.5 text-xs leading-5 text-muted-foreground">
        {t(`clone.cat_${category}`)}
      </span>
      <ToggleGroup
        size="sm"
        spacing={0}
        aria-labelledby={heading}
        disabled={isGenerating}
        className="-ms-2 w-auto flex-wrap"
        value={[value]}
        // A press on what the description says holds it whatever the description comes to say.
        onValueChange={([next = value]) => pick(next)}
      >
        {CATEGORIES[category].map((option) => (
          <ToggleGroupItem
            key={option}
            value={option}
            className={
              option === 'Auto'
                ? 'rounded-sm! font-normal aria-pressed:bg-transparent data-pressed:bg-transparent'
                : 'rounded-sm! font-normal aria-pressed:font-medium'
            }
          >
            {detailLabel(t, option)}
          </ToggleGroupItem>
        ))}
      </ToggleGroup>
    </>
  );
}

/** The same seed makes the same voice of the same details. */
function Seed() {
  const { t } = useTranslation();
  const isGenerating = useIsGenerating();
  const seed = useDesignDraft((draft) => draft.seed);
  // What stands in the field while it is being edited, or null to show the seed of the draft.
  // Without it, a half-finished entry would be overwritten: with seed 42, emptying the field
  // leaves it empty until the blur, while the draft keeps 42.
  const [typed, setTyped] = useState<string | null>(null);
  const field = useId();
  // Typing and rolling the dice both end here, so a new seed is treated as a change of the voice
  // in either case.
  const change = (next: number) => changeDesignDraft((draft) => editVoice(draft, { seed: next }));
  return (
    <>
      <label htmlFor={field} className="self-center text-xs text-muted-foreground">
        {t('clone.seed_label')}
      </label>
      <div className="flex items-center gap-1">
        <Input
          id={field}
          type="number"
          min={0}
          max={MAX_SEED}
          disabled={isGenerating}
          value={typed ?? String(seed)}
          className="w-32 font-mono"
          // A field that is left empty or wrong goes back to the seed in use.
          onBlur={() => setTyped(null)}
          onValueChange={(text) => {
            setTyped(text);
            const next = Number(text);
            // Number('') is 0, so without the trim test an emptied field would set the seed to 0.
            // '7' is taken over at once, whereas '1.5', '-1' and anything above MAX_SEED stay in
            // the field without reaching the draft.
            if (text.trim() && Number.isInteger(next) && next >= 0 && next <= MAX_SEED) change(next);
          }}
        />
        <IconTool
          label={t('clone.seed_reroll')}
          disabled={isGenerating}
          onClick={() => change(pickDesignSeed(false, null))}
        >
          <Dices />
        </IconTool>
      </div>
    </>
  );
}
