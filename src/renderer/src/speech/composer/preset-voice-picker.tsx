/*
 * Offers the voices that come with the engine in a searchable list and stores the chosen name in
 * the clone settings.
 */
import { UserRound } from 'lucide-react';
import { SearchableSelect } from '#page/components/ui/searchable-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { setCloneSetting, useCloneSetting } from '#page/lib/clone-settings.ts';
import { presetVoiceOf, useEngines } from '#page/lib/engines/engines.ts';

/** The engine's own voices, for those that have some. A choice made for another engine stays until a new one is made. */
export function PresetVoicePicker({ disabled = false }: { disabled?: boolean }) {
  const { t } = useTranslation();
  const { activeTts } = useEngines();
  // This may name a voice of another engine, so the list shows what presetVoiceOf makes of it, not
  // the setting itself.
  const chosen = useCloneSetting('presetVoice');
  const presets = activeTts?.preset_voices ?? [];
  // An engine that isn't known yet counts as one without voices. The non-null assertion on the
  // value below relies on this return: past it there is at least one preset.
  if (presets.length === 0) return null;
  return (
    <span title={t('presetVoice.label')} className="flex min-w-0 items-center ps-2.5">
      <UserRound aria-hidden className="text-icon-muted" />
      <SearchableSelect
        menuPortal
        disabled={disabled}
        value={presetVoiceOf(activeTts, chosen)!}
        options={presets.map((name) => ({ value: name, label: name }))}
        ariaLabel={t('presetVoice.label')}
        buttonClassName="h-9 max-w-36 ps-2 border-transparent bg-transparent text-sm font-medium"
        onChange={(name) => setCloneSetting('presetVoice', name)}
      />
    </span>
  );
}
