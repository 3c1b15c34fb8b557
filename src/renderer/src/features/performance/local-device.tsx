/*
 * Shows the backend's processor, graphics card, memory and platform as a section of cards. A
 * polled usage query feeds the three metered cards, and the system query feeds the platform row.
 * Without data, the cards fall back to a loading or unavailable text and a dash. If either query
 * fails, one retry row asks both again, whichever of them it was.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { MonitorCog } from 'lucide-react';
import type { ReactNode } from 'react';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Meter } from '#page/components/ui/meter.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { boundedPercent, processorFacts, useDeviceUsage } from '#page/lib/performance/device-usage.ts';
import { figure } from '#page/lib/format/figure.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';

const POLL_MS = 5000;

/**
 * Number.isFinite is false for undefined, NaN and the infinities alike, so all of these end as
 * '-'. It doesn't narrow the type, which is why the value needs its exclamation mark.
 */
const gigabytes = (value: number | undefined) => (Number.isFinite(value) ? sizeIn('GB', figure(value!, 2)) : '-');

/** The backend's machine, and how busy it is. */
export function LocalDevice() {
  const { t } = useTranslation();
  const system = useSystemInfo();
  const usage = useDeviceUsage(true, POLL_MS);
  const { data } = usage;
  // Stands in wherever a figure can't be shown: the loading text during the first request, the
  // unavailable text once that has ended without data.
  const missing = t(usage.isLoading ? 'common.loading' : 'modelSettings.unavailable');
  const memory = boundedPercent(data?.ram, data?.total_ram);
  // Words for a card that reports no load figure; a numeric load takes precedence over them in the
  // card below.
  const activity = t(data?.gpu_active ? 'engineRuntime.working' : 'engineRuntime.idle');
  const load = data?.gpu_utilization;
  // One sign of a card is enough. The load is tested by type and not by truth, so a card at 0
  // percent still counts. Without data the result is undefined, which the cards treat like false.
  const hasCard =
    data && (Boolean(data.gpu_name) || data.gpu_active || data.total_vram > 0 || typeof load === 'number');

  return (
    <SettingsSection title={t('engineSidebar.localDevice')} icon={<MonitorCog />} contentVariant="cards">
      <DeviceCard
        id="hardware-cpu"
        title={t('settings.device_family_cpu')}
        description={data?.cpu_model ?? missing}
        facts={data ? joinFacts(processorFacts(data)) : missing}
        value={data ? inPercent(data.cpu) : '—'}
        share={data?.cpu}
      />
      <DeviceCard
        id="hardware-gpu"
        title={t('settings.device_family_gpu')}
        description={hasCard ? data.gpu_name : missing}
        facts={hasCard && data.total_vram > 0 ? `${gigabytes(data.vram)} / ${gigabytes(data.total_vram)}` : undefined}
        value={!hasCard ? '—' : typeof load === 'number' ? inPercent(load) : activity}
        share={load}
      />
      <DeviceCard
        id="hardware-memory"
        className="col-span-full min-h-0"
        title={t('about.ram')}
        description={data ? `${gigabytes(data.ram)} / ${gigabytes(data.total_ram)}` : missing}
        value={data ? inPercent(memory) : '—'}
        share={memory}
      />
      <SettingsRow
        id="hardware-runtime"
        variant="card"
        className="col-span-full min-h-0"
        title={t('about.platform')}
        description={system.data ? joinFacts([system.data.platform, system.data.arch]) : t('common.loading')}
      >
        <span className="text-xs text-muted-foreground">{`${t('about.python')}: ${system.data?.python ?? '—'}`}</span>
      </SettingsRow>
      {(system.isError || usage.isError) && (
        <div className="col-span-full overflow-hidden rounded-lg border">
          <SettingsRetry onRetry={() => Promise.all([system.refetch(), usage.refetch()])} />
        </div>
      )}
    </SettingsSection>
  );
}

interface DeviceCardProps {
  id: string;
  className?: string;
  title: string;
  description: ReactNode;
  /**
   * Left out of the card when empty or undefined, as for graphics memory whose total is 0.
   */
  facts?: string | undefined;
  /** How much of it is in use, in words and in percent. */
  value: string;
  /**
   * Separate from the text, because a card can be described as idle or working while there is no
   * number for its meter.
   */
  share: number | null | undefined;
}

/**
 * Passes the share through boundedPercent itself, so callers may hand over a raw reading, null or
 * undefined. The memory share has been bounded once already when it arrives here.
 */
const DeviceCard = ({ id, className, title, description, facts, value, share }: DeviceCardProps) => (
  <SettingsRow id={id} variant="card" className={className} title={title} description={description}>
    <div className="grid w-full gap-2 text-xs">
      {facts && <p className="text-muted-foreground tabular-nums">{facts}</p>}
      <Meter label={title} text={value} value={boundedPercent(share)} />
    </div>
  </SettingsRow>
);
