/*
 * Shows which FFmpeg, FFprobe and yt-dlp programs are in use and offers buttons to replace,
 * restore or update them. One polled status answer feeds the whole section, and one operation
 * runner starts the work of its buttons. Pressing a button only starts an operation; the running,
 * done and error states of a download or update are then read from the next status answers. The
 * downloader row gets the status and the button factory from the section, so its buttons lock
 * together with the rest.
 */
import { Wrench } from 'lucide-react';
import type { ReactNode } from 'react';
import { BackendSettings } from '#page/components/settings/backend-settings.tsx';
import { SettingsNote } from '#page/components/settings/settings-note.tsx';
import { SettingsRetry } from '#page/components/settings/settings-retry.tsx';
import { SettingsRow } from '#page/components/settings/settings-row.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import {
  mediaOperations,
  percentOf,
  useCanChooseTool,
  useMediaOperation,
  useMediaTools,
  type MediaOperation,
} from '#page/lib/machine/media-tools.ts';
import type { MediaToolsStatus } from '#shared/wire/machine.ts';

const POLL_MS = 2000;
const TOOLS = [
  { tool: 'ffmpeg', name: 'FFmpeg' },
  { tool: 'ffprobe', name: 'FFprobe' },
] as const;

function MediaToolsSection() {
  const { t } = useTranslation();
  // The callback ignores the latest answer and names the same interval each time, so the section
  // keeps asking even when all programs are there. That is how the progress of an operation
  // reaches the screen.
  const { data: status, isPending, isError, refetch } = useMediaTools(() => POLL_MS);
  const { busy, failure, run } = useMediaOperation();
  const { remote } = useBackendStatus();
  const canChoose = useCanChooseTool();
  // Before the first answer both are undefined, which counts below as neither running nor failed.
  const { acquire, ytdlp_update: update } = status?.ops ?? {};
  // `busy` knows only about operations started through this hook, while the two states come from
  // the backend. Both are needed: after the section is mounted anew, `busy` starts afresh, yet an
  // `acquire` that still reports 'running' keeps the buttons disabled.
  const locked = busy || acquire?.state === 'running' || update?.state === 'running';
  // Only `failure` carries a text. When just the backend reports 'error', the callout shows its
  // title alone.
  const failed = failure !== '' || acquire?.state === 'error' || update?.state === 'error';

  // Builds the small buttons of all rows, so that one `locked` value governs them; it is also
  // handed to the downloader row.
  const button = (operation: MediaOperation, label: string) => (
    <Button size="sm" variant="outline" disabled={locked} onClick={() => void run(operation)}>
      {label}
    </Button>
  );

  return (
    <SettingsSection title={t('settings.audio_tools')} icon={<Wrench />}>
      {isError && <SettingsRetry onRetry={refetch} />}
      {failed && (
        <Callout asRow tone="error" title={t('common.error')}>
          {failure && <p className="text-xs">{failure}</p>}
        </Callout>
      )}
      {TOOLS.map(({ tool, name }) => {
        // Without an entry for the tool all five are undefined: the row then reads as loading or
        // unavailable. The restore button still appears, since only an explicit `own` of false
        // hides it.
        const { ok, version, path, origin, own } = status?.tools?.[tool] ?? {};
        // Missing parts leave no stray separator: version 7.1 with path /opt/ffmpeg gives "7.1 /
        // /opt/ffmpeg", and without a path just "7.1". The text is shown left to right so that a
        // path stays readable in right-to-left languages.
        const facts = [version, path].filter(Boolean).join(' / ');
        return (
          <SettingsRow
            key={tool}
            id={`media-${tool}`}
            title={name}
            description={
              ok ? (
                <bdi dir="ltr" className="wrap-anywhere">
                  {facts}
                </bdi>
              ) : (
                t(isPending ? 'common.loading' : 'modelSettings.unavailable')
              )
            }
          >
            {origin && (
              <span className="text-xs text-muted-foreground">
                {t(`settings.audio_tools_origin_${origin}`, { defaultValue: origin })}
              </span>
            )}
            {canChoose && button(mediaOperations.choose(tool), t('settings.audio_tools_choose_file'))}
            {button(mediaOperations.takeFromSystem(tool), t('settings.audio_tools_use_system'))}
            {own !== false && button(mediaOperations.restore(tool), t('settings.audio_tools_restore'))}
          </SettingsRow>
        );
      })}
      {remote && <SettingsNote>{t('settings.audio_tools_remote')}</SettingsNote>}
      {/* A backend that has the programs and names no download can't fetch others. */}
      {(acquire || !status?.ready) && (
        <div className="flex flex-wrap items-center gap-3 px-4 py-3">
          <Button variant="outline" disabled={locked} onClick={() => void run(mediaOperations.acquire)}>
            {acquire?.state === 'running' && <Spinner />}
            {acquire?.state === 'running'
              ? `${t('common.loading')} ${percentOf(acquire)}`
              : t('settings.audio_tools_update_bundle')}
          </Button>
          {acquire?.state === 'done' && (
            <output className="text-xs text-muted-foreground">{t('modelSettings.available')}</output>
          )}
        </div>
      )}
      <Downloader status={status} button={button} />
    </SettingsSection>
  );
}

/** The programs that read and write other formats of sound and film: which are in use, and which to use. */
export const MediaTools = () => (
  <BackendSettings>
    <MediaToolsSection />
  </BackendSettings>
);

interface DownloaderProps {
  /**
   * Undefined until the backend has first answered; the row is drawn all the same, with a dash for
   * the version.
   */
  status: MediaToolsStatus | undefined;
  /**
   * The section's own factory, not a new one, because it closes over the shared lock and runner.
   */
  button: (operation: MediaOperation, label: string) => ReactNode;
}

/** The program that fetches videos from links. A new version of it works after a restart. */
function Downloader({ status, button }: DownloaderProps) {
  const { t } = useTranslation();
  // `newer` is the version laid over the one in use. Its presence alone is what makes the restore
  // button appear.
  const { version, overlay_version: newer, own } = status?.tools?.ytdlp ?? {};
  const update = status?.ops?.ytdlp_update;
  // Compared with false on purpose: undefined, as before the first answer, must lead to the
  // ordinary row with its update button and not to the one without any.
  if (own === false)
    return (
      <SettingsRow id="media-ytdlp" title="yt-dlp" description={t('settings.audio_tools_ytdlp_system')}>
        {version && <span className="text-xs text-muted-foreground">{version}</span>}
      </SettingsRow>
    );
  // Either sign is enough. With version 1.0 in use and 1.1 laid over it, the note stays even when
  // the update no longer reports 'done'; once both are 1.1 and no finished update is reported, it
  // goes.
  const restart = update?.state === 'done' || (newer && newer !== version);
  return (
    <>
      <SettingsRow id="media-ytdlp" title="yt-dlp" description={version ?? '—'}>
        {button(mediaOperations.updateDownloader, t('settings.audio_tools_ytdlp_update'))}
        {newer && button(mediaOperations.restoreDownloader, t('settings.audio_tools_ytdlp_restore'))}
      </SettingsRow>
      {update?.state === 'running' && <SettingsNote announced>{t('common.loading')}</SettingsNote>}
      {restart && (
        <SettingsNote announced>
          {t('dub.install_restart', { engine: `yt-dlp ${newer ?? version ?? ''}`.trim() })}
        </SettingsNote>
      )}
    </>
  );
}
