/*
 * Draws four meters, for processor, graphics, memory and video memory, from a single usage
 * reading. The reading comes from a query that is told whether the view is open; its figures pass
 * through load or memory, which turn each into a bar value and a text for Meter. A figure that is
 * missing or senseless becomes an empty bar with the word for unavailable, so the layout stays the
 * same before the first reading. The header shows a retry button after an error, else whether
 * there is a backend or a reading yet.
 */
import { Meter } from '#page/components/ui/meter.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendReachable } from '#page/lib/backend/status.ts';
import { boundedPercent, useDeviceUsage } from '#page/lib/performance/device-usage.ts';

/**
 * NaN fails the comparison with 0, and null and undefined fail the type test, so what passes is
 * finite and not negative.
 */
const valid = (figure: unknown): figure is number => typeof figure === 'number' && figure >= 0 && figure < Infinity;

/** Processor, graphics and memory as they are used now. Asks only while `open`. */
export function LiveDeviceUsage({ open }: { open: boolean }) {
  const { t, i18n } = useTranslation();
  const reachable = useBackendReachable();
  const { data: usage, isError, refetch } = useDeviceUsage(open);

  // The caller's options come last and so override the single decimal: load asks for none, memory
  // keeps it.
  const format = (figure: number, options: Intl.NumberFormatOptions) =>
    new Intl.NumberFormat(i18n.language, { maximumFractionDigits: 1, ...options }).format(figure);
  // Takes a percentage, not a fraction, while Intl wants a fraction: 37.4 gives the bar 37.4 and
  // formats 0.374 as 37%. Bar and text both use the capped value, so 130 reads as 100%.
  const load = (percent: number | null | undefined) => {
    if (!valid(percent)) return { value: 0, text: t('modelSettings.unavailable') };
    const value = Math.min(100, percent);
    return { value, text: format(value / 100, { style: 'percent', maximumFractionDigits: 0 }) };
  };
  // A total of 0 counts as unavailable, as no share can be taken of it. The unit stands on the
  // total alone: 6.2 of 16 reads "6.2 / 16 GB" in English.
  const memory = (used: number | undefined, total: number | undefined) => {
    if (!valid(used) || !valid(total) || total === 0) return { value: 0, text: t('modelSettings.unavailable') };
    const whole = format(total, { style: 'unit', unit: 'gigabyte' });
    return { value: boundedPercent(used, total), text: `${format(used, {})} / ${whole}` };
  };
  // Compares with null strictly: before the first reading nothing is known, and the general label
  // stays. This changes the label alone, not the figures.
  const ownMemory = usage !== undefined && usage.gpu_utilization === null && usage.total_vram > 0;

  return (
    <section className="grid gap-2 text-xs">
      <header className="flex min-h-6 items-center justify-between text-muted-foreground">
        <h3>{t('performanceHardware.liveUsage')}</h3>
        {isError ? (
          <button type="button" className="rounded-sm text-primary-ink hover:underline" onClick={() => void refetch()}>
            {t('common.retry')}
          </button>
        ) : (
          <span>
            {!reachable
              ? t('modelSettings.unavailable')
              : usage
                ? t('performanceHardware.everyTwoSeconds')
                : t('preferences.loading')}
          </span>
        )}
      </header>
      <div className="grid grid-cols-2 gap-x-6 gap-y-3">
        <Meter label={t('settings.device_family_cpu')} {...load(usage?.cpu)} />
        <Meter label={t('settings.device_family_gpu')} {...load(usage?.gpu_utilization)} />
        <Meter label={t('about.ram')} {...memory(usage?.ram, usage?.total_ram)} />
        <Meter
          label={t(ownMemory ? 'performanceHardware.appVram' : 'about.vram')}
          {...memory(usage?.vram, usage?.total_vram)}
        />
      </div>
    </section>
  );
}
