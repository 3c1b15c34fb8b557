import { Field, FieldLabel } from '#page/components/ui/field.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { CHANNEL_MODES } from '#page/lib/recording/microphone.ts';
import type { RecordingHandle } from './use-recording.ts';

/** Stands for the system's choice: an empty value would mean that nothing is chosen. */
const DEFAULT_INPUT = '__default__';

interface RecordingInputsProps {
  recording: RecordingHandle;
  /** Two quiet words below what records. */
  compact?: boolean;
  /**
   * Adds to the recording's own reasons for locking the fields; false doesn't unlock them.
   */
  disabled?: boolean;
}

/** Which microphone records, and with how many channels. */
export function RecordingInputs({ recording, compact = false, disabled = false }: RecordingInputsProps) {
  const { t } = useTranslation();
  const { inputs, selectedInputId, channelMode, isStarting, isRecording, isCleaning } = recording;
  // Both fields are locked from the start of a recording until its sound has been cleaned, so
  // neither choice changes under it.
  const held = disabled || isStarting || isRecording || isCleaning;
  // Inputs without an id are dropped, as they couldn't be told from the default. Numbers for
  // unnamed ones count what is left: if the first of three has no id, an unnamed second one
  // becomes number 1. Named inputs count as well, so an unnamed one after a named one is number 2.
  const devices = [
    { value: DEFAULT_INPUT, label: t('recording.default_input') },
    ...inputs
      .filter(({ deviceId }) => deviceId)
      .map(({ deviceId, label }, at) => ({
        value: deviceId,
        label: label || t('recording.microphone_number', { number: at + 1 }),
      })),
  ];
  // The label's key is built from the mode, so a new mode needs a translation of that name.
  const channels = CHANNEL_MODES.map((value) => ({ value, label: t(`recording.channels_${value}`) }));
  return (
    <div className={compact ? undefined : '@container w-full'}>
      <div className={compact ? 'flex flex-wrap gap-x-1' : 'grid gap-3 @sm:grid-cols-[minmax(0,2fr)_minmax(0,1fr)]'}>
        <Choice
          label={t('recording.input_device')}
          compact={compact}
          disabled={held}
          items={devices}
          value={selectedInputId || DEFAULT_INPUT}
          onChange={(value) => recording.setSelectedInputId(value === DEFAULT_INPUT ? '' : value)}
        />
        <Choice
          label={t('recording.channels')}
          compact={compact}
          disabled={held}
          items={channels}
          value={channelMode}
          onChange={recording.setChannelMode}
        />
      </div>
    </div>
  );
}

/**
 * Value ties the options, the current value and the callback together, so the channel setter gets
 * a channel mode and not just any string.
 */
interface ChoiceProps<Value extends string> {
  label: string;
  compact: boolean;
  disabled: boolean;
  /**
   * Values have to differ from each other, as they are also the keys of the rendered options.
   */
  items: { value: Value; label: string }[];
  value: Value;
  /**
   * Isn't called for null or an empty string, which the select's handler drops.
   */
  onChange: (value: Value) => void;
}

/**
 * In compact form the label is hidden from view but stays there for screen readers. The guard in
 * the change handler ignores a cleared selection, which is also why no option may have an empty
 * value.
 */
const Choice = <Value extends string>({ label, compact, disabled, items, value, onChange }: ChoiceProps<Value>) => (
  <Field>
    <FieldLabel className={compact ? 'sr-only' : undefined}>{label}</FieldLabel>
    <Select items={items} value={value} disabled={disabled} onValueChange={(next) => next && onChange(next)}>
      <SelectTrigger
        size={compact ? 'sm' : 'default'}
        className={compact ? 'max-w-48 border-transparent bg-transparent text-muted-foreground' : 'w-full'}
      >
        <SelectValue />
      </SelectTrigger>
      <SelectContent align="start">
        {items.map((item) => (
          <SelectItem key={item.value} value={item.value}>
            {item.label}
          </SelectItem>
        ))}
      </SelectContent>
    </Select>
  </Field>
);
