/*
 * Lets one of three loudness targets be chosen, and gives the panel the name of the current one as
 * its `meta`. The choice is written straight to the draft.
 */
import { Volume2 } from 'lucide-react';
import { ChoiceList } from '#page/components/ui/choice-list.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import type { DraftPanelProps } from '../shared/panel-props.ts';
import { PanelGroup } from '../shared/panel-group.tsx';

/**
 * Each id also ends a translation key, so 'acx' needs the text `audiobook.loudness_acx`.
 */
const TARGETS = ['off', 'acx', 'podcast'] as const;

export function LoudnessSettings({ draft, disabled, onChange }: DraftPanelProps) {
  const { t } = useTranslation();
  const title = t('audiobook.loudness');
  return (
    <PanelGroup title={title} icon={<Volume2 />} meta={t(`audiobook.loudness_${draft.loudness}`)}>
      <ChoiceList
        label={title}
        className="-mx-2"
        options={TARGETS.map((id) => ({ id, name: t(`audiobook.loudness_${id}`) }))}
        value={draft.loudness}
        disabled={disabled}
        onSelect={(loudness) => onChange({ loudness })}
      />
    </PanelGroup>
  );
}
