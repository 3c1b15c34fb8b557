/*
 * Offers a reset as presets of growing reach, with the single scopes behind a disclosure. Cards
 * and checkboxes write to the same selection, so each shows what the other has chosen, and the
 * dialog takes that selection when the button is pressed. What lies on the disk can be picked only
 * once the host's scan has brought entries; the interface preset works without a scan.
 */
import { useQuery } from '@tanstack/react-query';
import { RotateCcw } from 'lucide-react';
import { useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { RadioCard, RadioCards } from '#page/components/ui/radio-card.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { isBackendSettled } from '#page/lib/backend/stage.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { ResetScope } from '#shared/wire/maintenance.ts';
import { ResetDialog } from './reset-dialog.tsx';
import { PRESET_ORDER, presetOf, PRESETS, selectedBytes, type Preset } from './reset-plan.ts';
import { ResetScopes } from './reset-scopes.tsx';

/** Back to a first state, step by step: from the looks of the interface to everything that was ever made. */
export function ResetSettings({ reload = () => location.reload() }: { reload?: () => void }) {
  const { t } = useTranslation();
  // Starts with the mildest preset, the one that needs nothing from the host. A selection that
  // fits no preset, such as settings without ui_prefs, makes presetOf return null, and the cards
  // get an empty value with none of them marked.
  const [selected, setSelected] = useState<readonly ResetScope[]>(PRESETS.ui);
  const [asking, setAsking] = useState(false);
  const bridge = getBridge();
  const { stage, remote } = useBackendStatus();
  // A remote backend is out of reach for the host's reset even when there is a bridge.
  const resetsBackend = bridge !== null && !remote;
  const { data: entries = [], isError } = useQuery({
    queryKey: queryKeys.resetScan,
    // The bridge is there whenever this runs, as the query is enabled only with one.
    queryFn: () => getBridge()!.maintenance.scanReset(),
    // Of a backend that won't start the host knows the folders by itself.
    enabled: isBackendSettled(stage) && resetsBackend,
  });
  // False also while the scan is still running, because the entries default to an empty list.
  // Until then the presets for the disk are disabled and show a dash.
  const hostResets = resetsBackend && entries.length > 0;

  return (
    <SettingsSection title={t('settings.reset')} icon={<RotateCcw />}>
      <div className="grid gap-3 px-4 py-3">
        <p className="text-muted-foreground">{t('settings.reset_desc')}</p>
        {(!resetsBackend || isError) && (
          <Callout tone="warning" title={t('settings.reset_tier_ui')}>
            <p>{t('settings.reset_body_web')}</p>
          </Callout>
        )}
        <RadioCards<Preset | ''>
          aria-label={t('settings.reset')}
          value={presetOf(selected) ?? ''}
          onValueChange={(preset) => preset && setSelected(PRESETS[preset])}
        >
          {PRESET_ORDER.map((preset) => {
            const onDisk = preset !== 'ui';
            // Sums the entries that exist and belong to the preset: with 300 bytes of models, 200
            // of caches and no other assets, the assets card says 500 bytes.
            const size = hostResets ? fmtBytes(selectedBytes(entries, PRESETS[preset])) : '—';
            return (
              <RadioCard
                key={preset}
                value={preset}
                title={t(`settings.reset_tier_${preset}`)}
                meta={onDisk && size}
                disabled={onDisk && !hostResets}
              >
                {t(`settings.reset_tier_${preset}_hint`)}
              </RadioCard>
            );
          })}
        </RadioCards>
        {hostResets && (
          <Disclosure label={t('settings.reset_advanced')}>
            <ResetScopes entries={entries} selected={selected} onSelect={setSelected} />
          </Disclosure>
        )}
      </div>
      <div className="flex justify-end px-4 py-3">
        <Button variant="destructive" disabled={selected.length === 0} onClick={() => setAsking(true)}>
          {t('settings.reset')}
        </Button>
      </div>
      {asking && <ResetDialog entries={entries} selected={selected} onClose={() => setAsking(false)} reload={reload} />}
    </SettingsSection>
  );
}
