/*
 * Draws the content of a panel about the machine that makes speech. The header comes ready-made
 * from the caller, while the usage figures below it come from a query that is given the panel's
 * open flag. One reading is turned into three meters, for processor, memory and graphics, each
 * with a bar value bounded to a percentage and a separate text. Until a reading exists, a skeleton
 * or a retry button takes the meters' place.
 */
import { Cpu, MemoryStick, Monitor } from 'lucide-react';
import type { ReactNode } from 'react';
import { RetryButton } from '#page/components/retry-button.tsx';
import { Meter } from '#page/components/ui/meter.tsx';
import { Skeleton } from '#page/components/ui/skeleton.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { boundedPercent, processorFacts, useDeviceUsage } from '#page/lib/performance/device-usage.ts';
import type { DeviceUsage } from '#shared/wire/performance.ts';
import { StateMark, type StateTone } from './state-mark.tsx';
import { figure } from '#page/lib/format/figure.ts';
import { inPercent } from '#page/lib/format/in-percent.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';

/**
 * Texts arrive translated and the tone already chosen: StatusBar builds this once and hands it
 * down, so nothing here looks at the backend's status.
 */
export interface DeviceState {
  label: string;
  stage: string;
  tone: StateTone;
}

/**
 * A total of 0 counts as unknown and is left out: 3 used of 8 gives both figures around a slash, 3
 * used of 0 gives the 3 alone. The unit is put on once, for the pair.
 */
const memory = (used: number, total: number) =>
  sizeIn('GB', figure(used, 1) + (total > 0 ? ` / ${figure(total, 1)}` : ''));

/** Where speech is made, and how busy that machine is. */
export function DevicePanel({ device: { label, stage, tone }, open }: { device: DeviceState; open: boolean }) {
  const { t } = useTranslation();
  // Error and data are looked at separately below, so when both are set the retry button stands
  // above the figures instead of replacing them.
  const { data: usage, isError, isLoading, refetch } = useDeviceUsage(open);
  return (
    <>
      <header className="flex items-start gap-2">
        <span className="mt-0.5 grid size-4 place-items-center">
          <StateMark tone={tone} />
        </span>
        <div className="min-w-0 flex-1">
          <h2 className="font-medium">{label}</h2>
          <p className="text-xs text-muted-foreground">{stage}</p>
        </div>
        <Cpu aria-hidden className="text-icon-muted" />
      </header>
      {isError && <RetryButton size="sm" className="justify-self-start" onClick={refetch} />}
      {usage ? <Metrics usage={usage} /> : isLoading && <Placeholder label={t('preferences.loading')} />}
    </>
  );
}

function Metrics({ usage }: { usage: DeviceUsage }) {
  const { t } = useTranslation();
  const { gpu_utilization: load, gpu_active: active, vram, total_vram: totalVram } = usage;
  const graphics = load ?? (totalVram > 0 ? boundedPercent(vram, totalVram) : active ? 100 : 0);
  return (
    <>
      <DeviceMetric
        icon={<Cpu />}
        label={t('settings.device_family_cpu')}
        value={boundedPercent(usage.cpu)}
        text={inPercent(usage.cpu)}
        detail={usage.cpu_model}
        figures={processorFacts(usage).join(' / ')}
      />
      <DeviceMetric
        icon={<MemoryStick />}
        label={t('about.ram')}
        value={boundedPercent(usage.ram, usage.total_ram)}
        text={memory(usage.ram, usage.total_ram)}
      />
      <DeviceMetric
        icon={<Monitor />}
        label={t('settings.device_family_gpu')}
        value={boundedPercent(graphics)}
        text={load === null ? t(active ? 'about.yes' : 'about.no') : inPercent(load)}
        detail={usage.gpu_name}
        figures={active || usage.gpu_name ? memory(vram, totalVram) : undefined}
      />
    </>
  );
}

interface DeviceMetricProps {
  icon: ReactNode;
  label: string;
  /** Of 100. */
  value: number;
  text: string;
  detail?: string | null | undefined;
  figures?: string | undefined;
}

/**
 * Whatever isn't taken out here goes straight to Meter, so a new prop reaches it unasked. The
 * second line is dropped when both of its texts are empty, as when no processor facts could be
 * joined.
 */
function DeviceMetric({ detail, figures, ...meter }: DeviceMetricProps) {
  return (
    <Meter {...meter} className="font-medium">
      {(detail || figures) && (
        <div className="flex justify-between gap-3 ps-6 text-xs font-normal text-muted-foreground">
          <span className="truncate">{detail}</span>
          <bdi className="shrink-0 tabular-nums">{figures}</bdi>
        </div>
      )}
    </Meter>
  );
}

/**
 * The widths double as React keys and must stay distinct.
 */
const Placeholder = ({ label }: { label: string }) => (
  <div role="status" aria-label={label} className="grid gap-5 py-2">
    {[72, 88, 64].map((width) => (
      <Skeleton key={width} className="h-3" style={{ width: `${width}%` }} />
    ))}
  </div>
);
