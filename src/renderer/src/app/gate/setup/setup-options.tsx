/*
 * Offers what can be set before the setup starts: the language, the region and, unless the setup
 * is blocked, an existing Python or a backend on another computer. The region choice keeps no copy
 * of the value: it sends the pick over the bridge and goes on showing the region in the status,
 * which changes only when a new status arrives.
 */
import { useState } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { InterfaceLanguageSelect } from '#page/components/languages/interface-language-select.tsx';
import { Select, SelectContent, SelectItems, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import type { RuntimeRegion } from '#shared/wire/backend.ts';
import { ExistingPythonSettings, RemoteBackendSettings } from '../late-settings.ts';
import type { RemedyProps } from '../remedy-buttons.tsx';

/**
 * The order in the menu. 'auto' also stands in while the status names no region.
 */
const REGIONS: readonly RuntimeRegion[] = ['auto', 'global', 'china', 'russia', 'restricted'];

/** What few people need before they set up the backend. */
export function SetupOptions({ status, view, actions }: RemedyProps) {
  const { t } = useTranslation();
  return (
    <div className="grid grid-cols-[minmax(0,1fr)] gap-6">
      <div className="grid gap-4 sm:grid-cols-2">
        <div className="grid min-w-0 gap-1.5">
          <span id="setup-language" className="font-medium">
            {t('settings.language')}
          </span>
          <InterfaceLanguageSelect labelledBy="setup-language" align="start" className="w-full" />
        </div>
        <RegionChoice region={status.runtimeRegion ?? 'auto'} disabled={actions.restarting || view.stuck} />
      </div>
      {!view.blocked && (
        <>
          <ExistingPythonSettings />
          <Disclosure label={t('setup.use_other_computer')} keepMounted className="pt-2">
            <RemoteBackendSettings />
          </Disclosure>
        </>
      )}
    </div>
  );
}

function RegionChoice({ region, disabled }: { region: RuntimeRegion; disabled: boolean }) {
  const { t } = useTranslation();
  const [choosing, setChoosing] = useState(false);
  // 'auto' has a text of its own; the others get theirs from a key that ends in the value.
  const items = REGIONS.map((value) => ({
    value,
    label: value === 'auto' ? t('bootstrap.auto_detect') : t(`bootstrap.region_${value}`),
  }));
  /** The host's next status tells which one is in force. */
  const choose = async (next: RuntimeRegion) => {
    // Locks the menu until the call has settled, so that a second pick can't overtake the first.
    setChoosing(true);
    // A failure is swallowed here, so the unlocking below is reached either way and the menu still
    // shows the region in force. Without a bridge there is nothing to wait for.
    await getBridge()
      ?.backend.setRuntimeRegion(next)
      .catch(() => undefined);
    setChoosing(false);
  };
  return (
    <div className="grid min-w-0 gap-1.5">
      <span id="setup-region" className="font-medium">
        {t('firstrun.region_label')}
      </span>
      <Select
        items={items}
        value={region}
        disabled={disabled || choosing}
        onValueChange={(next) => {
          // An emptied selection is no region and isn't sent. The promise can go unawaited, as
          // choose deals with the rejected call itself.
          if (next) void choose(next);
        }}
      >
        <SelectTrigger aria-labelledby="setup-region" className="w-full">
          <SelectValue />
        </SelectTrigger>
        <SelectContent align="start">
          <SelectItems items={items} />
        </SelectContent>
      </Select>
    </div>
  );
}
