/*
 * Assembles the status area at the foot of the navigation in a slim and a wide form. StatusBar
 * gathers the backend's status, the engine rows and the feedback on a changed performance tier,
 * then hands the same props to whichever form applies. A tier applied in either form travels back
 * through `onApplied`, and the rows pass through `withFeedback` before they are drawn, so they can
 * show the change while it is being read again. Guests get the device button and nothing that
 * changes settings.
 */
import { Gauge } from 'lucide-react';
import { useRef, type ReactNode } from 'react';
import { PerformanceProfile } from '#page/components/performance/performance-profile.tsx';
import { Popover, PopoverContent, PopoverTitle, PopoverTrigger } from '#page/components/ui/popover.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendReachable, useBackendStatus } from '#page/lib/backend/status.ts';
import { isGuest } from '#page/lib/guest.ts';
import type { PerformanceProfileState } from '#shared/wire/performance.ts';
import { DetailLevelChoice } from './detail-level-choice.tsx';
import { useEngineDetailLevel, type EngineDetailLevel } from './detail-level.ts';
import { DeviceButton } from './device-button.tsx';
import type { DeviceState } from './device-panel.tsx';
import { EngineRows } from './engine-rows-list.tsx';
import type { EngineStatusRow } from './engine-state.ts';
import { HintedButton } from './hinted-button.tsx';
import { stageText, stageTone } from './stage.ts';
import { useAppliedFeedback } from './use-applied-feedback.ts';
import { useEngineRows } from './use-engine-rows.ts';

interface StatusBarProps {
  /**
   * Picks the slim form with icons alone; otherwise the wide one is drawn.
   */
  compact: boolean;
  /** Slim: the buttons join the column around them. */
  inline?: boolean;
  /** Stands at the start of a last row, which stays in view. */
  footerLeading?: ReactNode;
}

interface FormProps extends Pick<StatusBarProps, 'inline' | 'footerLeading'> {
  device: DeviceState;
  rows: readonly EngineStatusRow[];
  /** Whether the backend can be reached. */
  online: boolean;
  /**
   * Must reach each PerformanceProfile, or the rows wouldn't learn of a tier applied there.
   */
  onApplied: (state: PerformanceProfileState) => void;
}

/**
 * The navigation's foot: where speech is made, how its engines do, and the choice between speed and quality. Guests can
 * change nothing about the last two, and see only the first.
 */
export function StatusBar({ compact, ...place }: StatusBarProps) {
  const { t } = useTranslation();
  const status = useBackendStatus();
  const online = useBackendReachable();
  const { rows, refreshing, health } = useEngineRows();
  // Takes `refreshing` from the rows' own query, so the two hooks have to be called in this order.
  const { withFeedback, onApplied } = useAppliedFeedback(refreshing);
  const device = {
    label: t(status.remote ? 'settings.remote_backend_title' : 'engineSidebar.localShort'),
    stage: stageText(t, status, health),
    tone: stageTone(status.stage, health),
  };
  // Two different components, so switching between them mounts anew, and local state such as the
  // unfolded row starts over.
  const Form = compact ? Rail : Foot;
  return <Form {...place} device={device} rows={rows.map(withFeedback)} online={online} onApplied={onApplied} />;
}

function Rail({ device, rows, online, onApplied, inline = false }: FormProps) {
  const { t } = useTranslation();
  const title = t('performanceProfile.title');
  const root = useRef<HTMLDivElement>(null);
  // Inline there is no wrapper to carry the ref, so no anchor is passed on. Otherwise both panels
  // are placed against the whole column and not against their own button.
  const anchor = inline ? undefined : root;
  // The profile needs a reachable backend, while the rows stay and show themselves as offline.
  // They are links here, as the panel has no room given to unfolded details.
  const buttons = (
    <>
      {!isGuest() && (
        <Popover>
          <PopoverTrigger render={<HintedButton slim label={title} />}>
            <Gauge aria-hidden />
          </PopoverTrigger>
          <PopoverContent anchor={anchor} side="inline-end" align="end" className="w-80">
            <PopoverTitle className="sr-only">{title}</PopoverTitle>
            {online && <PerformanceProfile showHardware={false} onApplied={onApplied} />}
            <div className="-mx-2">
              <EngineRows rows={rows} level="models" online={online} />
            </div>
          </PopoverContent>
        </Popover>
      )}
      <DeviceButton compact device={device} anchor={anchor} />
    </>
  );
  // The surrounding column does the layout, so the buttons go in without an element around them.
  if (inline) return buttons;
  return (
    <div ref={root} className="grid w-full justify-items-center gap-0.5">
      {buttons}
    </div>
  );
}

function Foot({ device, rows, online, onApplied, footerLeading }: FormProps) {
  const { t } = useTranslation();
  const { level: chosen, chooseLevel } = useEngineDetailLevel();
  // Guests are held to the simple level whatever was chosen before, which also keeps the list and
  // the level choice from them.
  const level = isGuest() ? 'simple' : chosen;
  const root = useRef<HTMLDivElement>(null);
  // Appears in one place at a time: inside the profile's panel at the simple level, otherwise
  // beside the device button, or in a line of its own when there is a leading footer.
  const choice = <DetailLevelChoice level={level} onChoose={chooseLevel} />;
  // The simple level is excluded because it has no list in the foot itself; it shows the `models`
  // rows within the profile's panel.
  const list = (shown: Exclude<EngineDetailLevel, 'simple'>) => (
    <EngineRows rows={rows} level={shown} online={online} />
  );
  // The device button moves to the sticky last row when `footerLeading` is given, so it is drawn
  // once either way. Offline, the profile goes away while a list at the other levels stays; at the
  // simple level the rows go with it. The differing keys make React mount the profile anew when
  // the level changes, instead of carrying its state from one form to the other.
  return (
    // As wide as the navigation, so that panels open beside that and not over it.
    <div
      ref={root}
      className="@container relative -mx-2 px-2 grid max-h-[55vh] grid-cols-[minmax(0,1fr)] gap-1 overflow-x-clip overflow-y-auto overscroll-contain"
    >
      {!footerLeading && (
        <div className="flex items-center gap-1">
          <DeviceButton device={device} anchor={root} />
          {level !== 'simple' && choice}
        </div>
      )}
      {online && !isGuest() && (
        <div className="px-2 pt-1 pb-2">
          {level === 'simple' ? (
            <PerformanceProfile
              key="panel"
              showHardware={false}
              anchor={root}
              onApplied={onApplied}
              extra={
                <section aria-label={t('sidebarTools.title')} className="grid gap-2">
                  <div className="flex items-center justify-between">
                    <h2 className="font-medium">{t('sidebarTools.title')}</h2>
                    {choice}
                  </div>
                  <div className="-mx-2">{list('models')}</div>
                </section>
              }
            />
          ) : (
            <PerformanceProfile key="line" anchor={root} onApplied={onApplied} />
          )}
        </div>
      )}
      {level !== 'simple' && (
        <>
          {footerLeading && <div className="flex justify-end">{choice}</div>}
          <div className="max-h-[32vh] overflow-y-auto overscroll-contain">{list(level)}</div>
        </>
      )}
      {footerLeading && (
        <div className="sticky bottom-0 flex items-center gap-1 bg-sidebar">
          {footerLeading}
          <DeviceButton device={device} anchor={root} />
        </div>
      )}
    </div>
  );
}
