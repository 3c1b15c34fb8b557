/*
 * Lets somebody choose the encoder and the largest resolution for exported videos. Both selects
 * share one backend setting, and each sends only the field that was changed. The last wish is
 * remembered, so that after a failed change the retry button can send it again. When there is no
 * failed change to repeat, the same button reads the setting again.
 */
import { joinList } from '#page/i18n/joined.ts';
import { Clapperboard } from 'lucide-react';
import { useState } from 'react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { readAgain, useBackendSetting } from '#page/lib/api/backend-setting.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import type { VideoExportState } from '#shared/wire/performance.ts';
import * as performanceRoutes from '#shared/wire/routes/performance.ts';

/**
 * Partial, because a change carries just the field that was touched, such as { encoder: 'hardware'
 * }.
 */
type Change = Partial<Pick<VideoExportState, 'encoder' | 'max_resolution'>>;

/** How dubbed videos are written. */
export function VideoExportSettings() {
  const { t } = useTranslation();
  const setting = useBackendSetting(queryKeys.videoExport, {
    read: (asked) => apiJson(performanceRoutes.videoExport, asked),
    write: (json: Change) => apiJson(performanceRoutes.changeVideoExport, { json }),
  });
  const { state, failure } = setting;
  // Kept for the retry below, which repeats the write if there is a failure and a wish to repeat.
  // A read that failed before anything was changed leaves this null and leads to readAgain.
  const [lastChange, setLastChange] = useState<Change | null>(null);
  // One lock for both selects: while either change is being written, the other can't be made.
  const disabled = !state || setting.busy;
  // Undefined until the state has arrived; the encoder row then shows its general note in place of
  // the detected names.
  const names = state && joinList(state.hardware_encoders);

  // Stores the wish before sending it, so that it is there when the sending fails. A retry passes
  // through here too and stores the same wish again.
  function change(wish: Change) {
    setLastChange(wish);
    void setting.change(wish);
  }

  // Before the state is known the selects show 'software' and 'original' as placeholders. They are
  // disabled at that time, so these values can't be taken for a choice and sent.
  return (
    <SettingsSection title={t('videoExport.title')} icon={<Clapperboard />}>
      <SettingsRow
        id="video-encoder-label"
        title={t('videoExport.encoder')}
        description={names ? t('videoExport.encoder_detected', { names }) : t('videoExport.encoder_note')}
      >
        <Choice
          labelledBy="video-encoder-label"
          disabled={disabled}
          value={state?.encoder ?? 'software'}
          items={[
            { value: 'software', label: t('videoExport.encoder_software') },
            { value: 'hardware', label: t('videoExport.encoder_hardware') },
          ]}
          onChange={(encoder) => change({ encoder })}
        />
      </SettingsRow>
      <SettingsRow
        id="video-max-resolution-label"
        title={t('videoExport.max_resolution')}
        description={t('videoExport.max_resolution_note')}
      >
        <Choice
          labelledBy="video-max-resolution-label"
          disabled={disabled}
          value={state?.max_resolution ?? 'original'}
          items={(state?.resolutions ?? ['original']).map((value) => ({
            value,
            label: value === 'original' ? t('videoExport.res_original') : value,
          }))}
          onChange={(max_resolution) => change({ max_resolution })}
        />
      </SettingsRow>
      {setting.failed && (
        <SettingsRetry
          reason={failure?.reason}
          onRetry={() => (failure && lastChange ? change(lastChange) : readAgain(setting))}
        />
      )}
    </SettingsSection>
  );
}

interface ChoiceProps<Value extends string> {
  /**
   * Has to match the id of the SettingsRow around the select, as the trigger has no label of its
   * own.
   */
  labelledBy: string;
  disabled: boolean;
  value: Value;
  /**
   * The generic type ties the offered values to the current value and to onChange, so a select
   * can't report a value outside its own set.
   */
  items: { value: Value; label: string }[];
  onChange: (value: Value) => void;
}

/**
 * An empty or null value from the select is ignored, so onChange gets only a real choice.
 */
const Choice = <Value extends string>({ labelledBy, disabled, value, items, onChange }: ChoiceProps<Value>) => (
  <Select items={items} value={value} disabled={disabled} onValueChange={(next) => next && onChange(next)}>
    <SelectTrigger aria-labelledby={labelledBy}>
      <SelectValue />
    </SelectTrigger>
    <SelectContent align="end">
      {items.map((item) => (
        <SelectItem key={item.value} value={item.value}>
          {item.label}
        </SelectItem>
      ))}
    </SelectContent>
  </Select>
);
