import { useId, useMemo } from 'react';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { VoiceSelect, type VoiceOption } from '#page/components/voices/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { canCallWith } from '#shared/utils/calling-voice.ts';
import { engineFamilyState, useEngines } from '#page/lib/engines/engines.ts';
import { useProfiles } from '#page/lib/voices/profiles.ts';

/** Stands for no choice of one's own, which is saved as an empty text. */
const DEFAULT = '__default__';
const savedAs = (value: string) => (value === DEFAULT ? '' : value);

interface SpeakerProps {
  voiceId: string;
  engine: string;
  onChange: (part: { voice_id: string } | { engine: string }) => void;
}

/** Voice and engine, side by side where there is room. */
export function Speaker({ voiceId, engine, onChange }: SpeakerProps) {
  const { t } = useTranslation();
  const id = useId();
  const { data: profiles } = useProfiles();
  const { data: engineList, activeTts } = useEngines();
  const tts = engineFamilyState(engineList, 'tts');

  const voices = useMemo(
    (): VoiceOption[] => [
      { value: DEFAULT, label: t('twilioIntegration.defaultVoice') },
      ...(profiles ?? []).map((profile) => ({
        value: profile.id,
        label: profile.name,
        imageUrl: profile.image_url,
        detail: canCallWith(profile) ? t('twilioIntegration.canCall') : undefined,
      })),
    ],
    [profiles, t],
  );
  const active = activeTts?.display_name ?? tts?.active;
  const engines = [
    {
      value: DEFAULT,
      label: active ? t('twilioIntegration.activeEngineNamed', { name: active }) : t('twilioIntegration.activeEngine'),
    },
    ...(tts?.backends ?? [])
      .filter(({ available }) => available)
      .map((one) => ({ value: one.id, label: one.display_name ?? one.id })),
  ];
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-4 @2xl:grid-cols-2">
      <div className="grid content-start gap-1.5">
        <span className="font-medium">{t('twilioIntegration.voice')}</span>
        <VoiceSelect
          ariaLabel={t('twilioIntegration.voice')}
          options={voices}
          value={voiceId || DEFAULT}
          onChange={(value) => onChange({ voice_id: savedAs(value) })}
        />
        <p className="text-xs text-muted-foreground">{t('twilioIntegration.voiceCallHint')}</p>
      </div>
      <div className="grid min-w-0 grid-cols-[minmax(0,1fr)] content-start gap-1.5">
        <span id={id} className="font-medium">
          {t('twilioIntegration.engine')}
        </span>
        <Select
          items={engines}
          value={engine || DEFAULT}
          onValueChange={(value) => value !== null && onChange({ engine: savedAs(value) })}
        >
          <SelectTrigger aria-labelledby={id} className="h-9 w-full">
            <SelectValue />
          </SelectTrigger>
          <SelectContent>
            <SelectItems items={engines} />
          </SelectContent>
        </Select>
      </div>
    </div>
  );
}
