/*
 * Offers the tiers as a row of radio buttons. What is chosen and whether it may change comes from
 * useTierChoice; a click goes straight to its choose, which saves it, and the row shows the new
 * tier while that runs. For one family of models a line below says what the tier drives, and a
 * failure adds an alert with a retry.
 */
import { RadioBar, RadioBarItem } from '#page/components/ui/radio-bar.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { TierChoice } from '#page/lib/performance/performance-profile.ts';
import { performanceTiers } from '#shared/wire/performance.ts';
import { TierFailure } from './tier-failure.tsx';
import { tierIcons } from './tier-icons.ts';
import { TierTarget } from './tier-target.tsx';
import { useTierChoice, type TierChoiceOptions } from './use-tier-choice.ts';

/** All tiers in view, for everything or for one family of models. */
export function TierButtons({ family = null, onApplied }: TierChoiceOptions) {
  const { t } = useTranslation();
  const control = useTierChoice({ family, onApplied });
  const { state, supported, disabled, draft, selected, choose } = control;
  // Letting the machine decide is offered for the overall choice, not for a single family.
  const choices: readonly TierChoice['tier'][] = family ? performanceTiers : [...performanceTiers, 'auto'];
  // Nothing is dragged here, so a draft is a tier being saved: with 'fast' stored and 'max' on its
  // way, 'max' is marked. The first choice stands in until the state has loaded; an unsupported
  // family gets null below, which marks no button.
  const shown = draft ?? selected ?? choices[0]!;
  return (
    <div className="grid min-w-0 gap-1.5">
      <RadioBar<TierChoice['tier'] | null>
        aria-label={supported ? t('performanceProfile.title') : t('modelSettings.unavailable')}
        className="h-auto min-h-8 flex-wrap"
        disabled={disabled}
        value={supported ? shown : null}
        onValueChange={(tier) => tier && void choose(tier)}
      >
        {choices.map((tier) => {
          const Icon = tierIcons[tier];
          return (
            <RadioBarItem key={tier} value={tier} className="h-6.5">
              <Icon aria-hidden />
              {t(`performanceProfile.${tier}`)}
            </RadioBarItem>
          );
        })}
      </RadioBar>
      {family && <TierTarget family={family} state={state} supported={supported} />}
      <TierFailure control={control} />
    </div>
  );
}
