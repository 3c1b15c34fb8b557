/*
 * Shows how the update stands and offers what can be done about it. The state prop comes from
 * above and is never changed here: a button or switch asks the host through the bridge, and the
 * outcome shows when a new state arrives. Most requests go through act, which shares one acting
 * flag with the controls so that they are disabled while a request runs. Downloading and opening
 * the manual download go through runUpdateAction instead and leave that flag alone.
 */
import {
  CircleCheck,
  Download,
  ExternalLink,
  Info,
  RefreshCw,
  RotateCw,
  ShieldCheck,
  TriangleAlert,
  X,
} from 'lucide-react';
import { useRef, useState, type ReactNode } from 'react';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { SwitchRow } from '#page/components/settings/switch-row.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { toast } from '#page/lib/toast.ts';
import { releasePage } from '#page/lib/updates/release-page.ts';
import { requestUpdateRestart } from '#page/lib/updates/restart.ts';
import { primaryUpdateAction, runUpdateAction } from '#page/lib/updates/update-actions.ts';
import type { UpdateState } from '#shared/wire/updates.ts';
import { updateHeadline } from '../describe.ts';
import { UpdateFacts, UpdateVersions } from '../update-facts.tsx';
import { ChannelChoice } from './channel-choice.tsx';

const info = <Info aria-hidden className="text-icon-muted" />;
const done = <CircleCheck aria-hidden className="text-success" />;
const working = <Spinner className="text-icon-muted motion-reduce:animate-none" />;
/**
 * Being a Record over the status type, it makes the compiler demand an icon for each new status.
 * The check mark for idle holds only after a check: without a lastCheckedAt, the component shows
 * the info icon in its place, as nothing is known yet.
 */
const ICONS: Record<UpdateState['status'], ReactNode> = {
  error: <TriangleAlert aria-hidden className="text-destructive-foreground" />,
  checking: working,
  downloading: working,
  available: <Download aria-hidden className="text-icon-muted" />,
  downloaded: done,
  idle: done,
  unsupported: info,
};

/**
 * Derived from the bridge, so the work given to act is typed by what the bridge really offers.
 */
type Updates = NonNullable<ReturnType<typeof getBridge>>['updates'];
/** One at a time. What comes of it shows by the state that the host tells next. */
export type Act = (work: (updates: Updates) => Promise<unknown>) => Promise<void>;

export function UpdateStatus({ state }: { state: UpdateState }) {
  const { t } = useTranslation();
  const [acting, setActing] = useState(false);
  // Takes the focus when the control that had it disappears, for instance the download button once
  // the status moves on. Without this, keyboard users would land at the top of the document. The
  // heading's tabIndex of -1 allows focus by code while keeping it out of the tab order.
  const headline = useRef<HTMLHeadingElement>(null);
  // autoDownload and channel may be missing, and their rows are then left out. autoDownload is
  // therefore compared with undefined further down: false is a real setting and must still show
  // its switch.
  const { status, autoDownload, installOnQuit, channel } = state;

  // Runs one request at a time and handles its failure, so callers may drop the promise: an error
  // in work becomes a toast and does not reach them.
  const act: Act = async (work) => {
    const updates = getBridge()?.updates;
    // Returns silently without a bridge or while another request runs. The disabled controls
    // usually prevent the second case already.
    if (!updates || acting) return;
    setActing(true);
    try {
      // acting lasts until the whole work has settled. For a change of channel that spans both
      // setChannel and the check after it.
      await work(updates);
    } catch {
      toast.error(t('update.failed'));
    } finally {
      // In finally, so that a failed request frees the controls as well. The focus moves only if
      // it has fallen back to the body; whoever has gone on to another control keeps their place.
      setActing(false);
      // The button that was pressed has gone meanwhile.
      if (document.activeElement === document.body) headline.current?.focus({ preventScroll: true });
    }
  };

  return (
    <SettingsSection title={t('updates.tab')} icon={<RefreshCw />}>
      <div className="flex items-start gap-2.5 px-4 py-3 [&>svg]:mt-0.5">
        {status === 'idle' && !state.lastCheckedAt ? info : ICONS[status]}
        <div className="grid min-w-0 flex-1 gap-2 @md/settings:flex @md/settings:items-start @md/settings:gap-6">
          <div className="grid min-w-0 flex-1 gap-1.5">
            <div>
              <h3
                ref={headline}
                id="update-status"
                tabIndex={-1}
                aria-live={status === 'downloading' ? 'off' : 'polite'}
                className="w-fit rounded-sm font-medium tabular-nums"
              >
                {updateHeadline(t, state)}
              </h3>
              <p className="text-xs text-muted-foreground">
                {t('about.version')} <UpdateVersions state={state} />
              </p>
            </div>
            <UpdateFacts state={state} />
          </div>
          <StatusActions state={state} acting={acting} act={act} />
        </div>
        {status === 'error' && (
          <IconTool
            label={t('update.dismiss')}
            disabled={acting}
            onClick={() => void act((updates) => updates.dismiss())}
          >
            <X />
          </IconTool>
        )}
      </div>
      {autoDownload !== undefined && (
        <SwitchRow
          id="update-auto-download"
          title={t('update.auto_download')}
          description={t(installOnQuit ? 'update.auto_download_hint' : 'update.auto_download_hint_restart')}
          checked={autoDownload}
          disabled={acting}
          onChange={(enabled) => act((updates) => updates.setAutoDownload(enabled))}
        />
      )}
      {channel && <ChannelChoice channel={channel} status={status} acting={acting} act={act} />}
      <SettingsNote>
        <span className="flex items-center gap-2">
          <ShieldCheck aria-hidden />
          {t('update.safety')}
        </span>
      </SettingsNote>
    </SettingsSection>
  );
}

/**
 * acting and act come from UpdateStatus, so these buttons, the switch and the channel choice lock
 * each other out.
 */
interface StatusActionsProps {
  state: UpdateState;
  acting: boolean;
  act: Act;
}

/** What can be done about the update as it stands. */
function StatusActions({ state, acting, act }: StatusActionsProps) {
  const { t } = useTranslation();
  const { status, availableVersion } = state;
  // Changes only the label. "Retry" and "check now" both call check(), so after a failed download
  // the button starts with a new check too.
  const again = primaryUpdateAction(state) === 'retry';
  return (
    <div className="flex shrink-0 flex-wrap items-center gap-2 empty:hidden">
      {(status === 'idle' || status === 'error') && (
        <Button variant="outline" disabled={acting} onClick={() => void act((updates) => updates.check())}>
          <RefreshCw aria-hidden />
          {t(again ? 'update.retry' : 'updates.check_now')}
        </Button>
      )}
      {status === 'error' && releasePage(state, availableVersion) && (
        <Button variant="outline" onClick={() => void runUpdateAction('manual', state)}>
          <ExternalLink aria-hidden />
          {t('update.download_manually')}
        </Button>
      )}
      {status === 'available' && (
        <Button title={t('update.download_hint')} onClick={() => void runUpdateAction('download', state)}>
          <Download aria-hidden />
          {t('update.download')}
        </Button>
      )}
      {status === 'downloaded' && (
        <Button disabled={acting} aria-busy={acting} onClick={() => void act(requestUpdateRestart)}>
          {acting ? <Spinner /> : <RotateCw aria-hidden />}
          {t('update.restart')}
        </Button>
      )}
    </div>
  );
}
