/*
 * Explains an automatic performance plan: the verdict on the maximum, the live use of the device,
 * a row for each planned model family that links to its models, and the machine's figures behind a
 * disclosure. The verdict, reasons and figures come from the plan, and the component keeps no
 * state. The open flag is only handed on to LiveDeviceUsage.
 */
import { Disclosure } from '#page/components/disclosure.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import type { HardwareVerdict, PerformanceProfileState } from '#shared/wire/performance.ts';
import type { ModelFamily } from '#shared/wire/models.ts';
import { LiveDeviceUsage } from './live-device-usage.tsx';

/**
 * Maps each verdict to a translation key. The satisfies clause makes the compiler demand an entry
 * for every HardwareVerdict, while the keys keep their literal types. 'limited' borrows the memory
 * text that the family rows use as well.
 */
const MAXIMUM = {
  fits: 'performanceHardware.fits',
  limited: 'performanceHardware.reason.memory',
  unknown: 'performanceHardware.unknown',
} as const satisfies Record<HardwareVerdict, string>;

/** Those that a plan speaks of, by what people notice first. */
const PLANNED: readonly ModelFamily[] = ['tts', 'asr', 'translation', 'dictation', 'diarisation'];

/** Why the automatic choice is what it is: the machine, what it does now, and what it leaves to each family. */
export function HardwarePlan({ plan, open }: { plan: NonNullable<PerformanceProfileState['plan']>; open: boolean }) {
  const { t, i18n } = useTranslation();
  // A plan without a verdict reads as unknown, and one without families still lists every planned
  // row, just without reasons. Missing hardware leaves out the line of figures; if only the RAM is
  // missing, a dash stands in its place.
  const { max_status: maximum = 'unknown', families = {}, hardware } = plan;
  // Rounds to a whole number in the person's language, so 15.6 becomes 16.
  const whole = (gb: number) => new Intl.NumberFormat(i18n.language, { maximumFractionDigits: 0 }).format(gb);
  return (
    <div className="grid gap-3">
      <div>
        <h3 className="font-medium">{`${t('performanceProfile.max')} · ${t(MAXIMUM[maximum])}`}</h3>
        <p className="text-xs text-muted-foreground">{t('performanceHardware.voiceFirst')}</p>
      </div>
      <LiveDeviceUsage open={open} />
      <ul className="-mx-2 border-t pt-2">
        {PLANNED.map((family) => {
          // Absent when the plan says nothing of this family; the row then still links to its
          // page. The reasons 'memory' and 'unknown' stand out in the foreground colour, while
          // others stay muted. The value completes a translation key, so a new reason needs a text
          // too.
          const reason = families[family]?.reason;
          return (
            <li key={family}>
              <PageLink
                to={`/settings/models/${family}`}
                className="flex min-h-7 items-center justify-between gap-3 rounded-md px-2 text-xs text-muted-foreground hover:bg-sidebar-row-hover"
              >
                <span className="truncate">{t(`sidebarTools.${family}`)}</span>
                {reason && (
                  <span className={cn((reason === 'memory' || reason === 'unknown') && 'text-foreground')}>
                    {t(`performanceHardware.reason.${reason}`)}
                  </span>
                )}
              </PageLink>
            </li>
          );
        })}
      </ul>
      <Disclosure label={t('sidebarTools.details')} size="xs" className="grid gap-1 text-xs text-muted-foreground">
        {hardware && (
          <p className="pt-1 text-foreground tabular-nums">
            {t('performanceHardware.specs', {
              ram: hardware.ram_gb === undefined ? '—' : whole(hardware.ram_gb),
              cores: hardware.cpu_threads,
            })}
            {hardware.vram_gb !== undefined &&
              ` · ${t('performanceHardware.vram', { memory: whole(hardware.vram_gb) })}`}
          </p>
        )}
        <p>{t('performanceHardware.priority')}</p>
        <p>{t('performanceHardware.estimate')}</p>
      </Disclosure>
    </div>
  );
}
