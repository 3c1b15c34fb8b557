/*
 * Offers the saved voices and the presets in one select. The choice is held by the caller: value,
 * disabled and onChange go straight through to VoiceSelect.
 */
import { VoiceSelect, type VoiceOption } from '#page/components/voices/voice-select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBatchVoices } from '../order/use-batch-voices.ts';

interface NextVoiceProps {
  value: string;
  disabled: boolean;
  onChange: (voice: string) => void;
}

/** Takes the place of a voice that was deleted, for the next try. */
export function NextVoice(props: NextVoiceProps) {
  const { t } = useTranslation();
  const { saved, presets } = useBatchVoices();
  // An option's value is the voice's id, which a retry later sends as voice_id. Saved voices come
  // first and keep their remaining fields, while presets pass on only id and name, under a
  // heading.
  const options: VoiceOption[] = [
    ...saved.map(({ id, name, ...portrait }) => ({ value: id, label: name, ...portrait })),
    ...presets.map(({ id, name }) => ({
      value: id,
      label: name,
      group: 'presets',
      groupLabel: t('batch.presets'),
    })),
  ];
  return (
    <VoiceSelect ariaLabel={t('batch.voice_kicker')} options={options} menuPortal buttonClassName="w-48" {...props} />
  );
}
