/*
 * Offers whole voices as a grid of toggles, drawn from two sources: the fetched personalities that
 * aren't demos, and the built-in PRESETS. Both become a VoiceChip with a set of attributes. A
 * press writes those attributes to the shared design draft, and each chip reads from the same
 * draft whether it is pressed, so no selection is stored here.
 */
import {
  Baby,
  BookOpen,
  BriefcaseBusiness,
  Hourglass,
  Lightbulb,
  MapPin,
  Megaphone,
  PartyPopper,
  Smile,
  Sparkles,
  Tv,
  WandSparkles,
  Wind,
  Zap,
  type LucideIcon,
} from 'lucide-react';
import { DisclosureSection } from '#page/components/disclosure-section.tsx';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Toggle } from '#page/components/ui/toggle.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { textOr } from '#page/i18n/text-or.ts';
import { cloneSettingsStore } from '#page/lib/clone-settings.ts';
import { replaceRecipe, sameAttrs } from '#page/lib/voices/design-draft.ts';
import { readDesignDraft, replaceDesign, useDesignDraft } from '#page/lib/voices/design-draft-store.ts';
import { useIsGenerating } from '#page/speech/generation/generation-provider.tsx';
import { instructToVdStates, PRESETS, type VdStates } from '#shared/utils/voice-attributes.ts';
import { usePersonalities } from './personalities.ts';

/**
 * Partial because the ids come from the backend: an id not listed gets the Sparkles icon. The
 * lookup asks for own keys, since an id such as "constructor" would otherwise find an inherited
 * property. The number of keys also sets how many places are held free while loading, six at
 * present.
 */
const PERSONALITY_ICONS: Partial<Record<string, LucideIcon>> = {
  narrator: BookOpen,
  casual: Smile,
  news_anchor: Tv,
  storyteller: WandSparkles,
  corporate: BriefcaseBusiness,
  energetic: Zap,
};
/**
 * Kept apart from the icons above because both have a "narrator", with a different icon in each.
 */
const PRESET_ICONS: Record<(typeof PRESETS)[number]['id'], LucideIcon> = {
  narrator: Megaphone,
  excited_child: Baby,
  anxious_whisper: Wind,
  surprised_woman: PartyPopper,
  elderly_story: Hourglass,
  sichuan: MapPin,
};

/**
 * Passes on attributes only, no text. The language is read from the clone settings at the moment
 * of the press, so the chips needn't subscribe to it.
 */
const speakWith = (attrs: VdStates) =>
  replaceDesign(replaceRecipe(readDesignDraft(), { attrs }), cloneSettingsStore.getState().language, true);

/** Whole voices to begin with, one press each. */
export function StartingPoints() {
  const { t } = useTranslation();
  // With an empty list as the default, the built-in presets can be used while the personalities
  // load or after they failed; the retry button then concerns the fetched ones alone.
  const { data = [], isLoading, isError, refetch } = usePersonalities();
  return (
    <DisclosureSection icon={<Lightbulb aria-hidden />} title={t('clone.starting_points')} open>
      <div className="-mx-2 grid grid-cols-2 gap-x-2 gap-y-0.5 @min-[26rem]:grid-cols-3">
        {data
          .filter(({ is_demo }) => !is_demo)
          .map(({ id, name, instruct }) => (
            <VoiceChip
              key={id}
              icon={(Object.hasOwn(PERSONALITY_ICONS, id) && PERSONALITY_ICONS[id]) || Sparkles}
              label={textOr(t, `clone.personality_${id}`, name)}
              attrs={instructToVdStates(instruct)}
              releasable
            />
          ))}
        {/* Their room is kept until they are known. */}
        {isLoading && Object.keys(PERSONALITY_ICONS).map((id) => <span key={id} aria-hidden className="h-8" />)}
        {PRESETS.map(({ id, attrs }) => (
          <VoiceChip key={id} icon={PRESET_ICONS[id]} label={t(`clone.preset_${id}`)} attrs={attrs} />
        ))}
      </div>
      {isError && <RetryButton className="mt-2" onClick={refetch} />}
    </DisclosureSection>
  );
}

interface VoiceChipProps {
  icon: LucideIcon;
  label: string;
  attrs: VdStates;
  /** A second press leaves every detail to the engine. */
  releasable?: boolean;
}

/**
 * Pressing an active chip gives different results: a releasable one writes the attributes of an
 * empty instruct, any other writes its own attributes again and so stays pressed.
 */
function VoiceChip({ icon: Icon, label, attrs, releasable = false }: VoiceChipProps) {
  const isGenerating = useIsGenerating();
  // Compares by content, so a chip also lights up when the same details were picked by hand, and
  // goes out once one of them differs. The selector yields a boolean, which spares a new render
  // while the match stays the same.
  const active = useDesignDraft((draft) => sameAttrs(draft.attrs, attrs));
  return (
    <Toggle
      disabled={isGenerating}
      pressed={active}
      title={label}
      className="h-auto min-h-8 min-w-0 justify-start gap-2 px-2 py-1 text-start leading-4 font-normal whitespace-normal text-foreground [&_svg]:text-icon-muted"
      onPressedChange={() => speakWith(active && releasable ? instructToVdStates() : attrs)}
    >
      <Icon aria-hidden />
      <span className="min-w-0 wrap-anywhere">{label}</span>
    </Toggle>
  );
}
