/*
 * Lists facts about the app, the machine and the engines, one per row. The app's name, version and
 * commit are known at once; nearly everything else comes from the backend's system info and reads
 * as loading or unknown until it is there. The platform falls back on what the host or the browser
 * says.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { AudioLines, Cpu, FolderOpen, Info, Languages, Mic, Monitor } from 'lucide-react';
import type { ReactNode } from 'react';
import { BrandMark } from '#page/components/brand-mark.tsx';
import { SettingsSection } from '#page/components/settings/settings-section.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { useSystemInfo } from '#page/lib/backend/system-info.ts';
import { appVersion, buildCommit, getBridge } from '#page/lib/bridge.ts';
import { PRODUCT_NAME } from '#shared/config/app-config.ts';
import { FactRow } from './fact-row.tsx';
import { figure } from '#page/lib/format/figure.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';

const joined = (...parts: (string | false | null | undefined)[]) => joinFacts(parts);
/**
 * Passes undefined and 0 through as they are, so the callers can treat both as not known; other
 * sizes become text with at most the one decimal asked of `figure`.
 */
const gigabytes = (size: number | undefined) => size && sizeIn('GB', figure(size, 1));

/** What is installed, on which machine, and what does the work. */
export function AboutSettings() {
  const { t } = useTranslation();
  const { data: system, isLoading } = useSystemInfo();
  // Anything falsy counts as missing, an empty string and 0 included. A memory size of 0 thus
  // reads as unknown, not as 0 GB.
  const known = (value: ReactNode) => value || t(isLoading ? 'common.loading' : 'common.unknown');
  // The backend's own word comes first, since it may run on another computer than this page. An
  // empty `os_version` gives way to the plain platform name.
  const platform = system
    ? joined(system.os_version || system.platform, system.arch)
    : (getBridge()?.app.platform ?? navigator.platform);
  // A count of 16 is shown as 16T. Without a count the part is null, so no bare T appears.
  const processor = joined(system?.cpu_model, system?.cpu_count ? `${system.cpu_count}T` : null);
  // The `|| null` is for a size of 0, as `joined` takes no numbers. If nothing is left the GPU row
  // is omitted; if it is shown, it says yes only when the backend names a device other than `cpu`.
  const graphics = joined(system?.gpu_name, gigabytes(system?.vram_total_gb) || null);
  // May be empty, and then the version stands without brackets.
  const commit = buildCommit();

  return (
    <SettingsSection title={t('about.title')} icon={<Info />}>
      <FactRow id="diagnostics-app" title={t('about.app')}>
        <span translate="no" className="inline-flex items-baseline gap-1.5 font-sans text-sm font-medium">
          <BrandMark className="size-4 self-center" />
          {PRODUCT_NAME}
        </span>
      </FactRow>
      <FactRow id="diagnostics-version" title={t('about.version')}>
        {appVersion()}
        {commit && ` (${commit})`}
      </FactRow>
      <FactRow id="diagnostics-platform" title={t('about.platform')}>
        {platform}
      </FactRow>
      <FactRow id="diagnostics-device" title={t('about.compute_device')} icon={<Cpu />} description={processor}>
        {known(system?.device)}
      </FactRow>
      {graphics && (
        <FactRow id="diagnostics-gpu" title={t('about.gpu_active')} icon={<Monitor />} description={graphics}>
          {t(system?.device && system.device !== 'cpu' ? 'about.yes' : 'about.no')}
        </FactRow>
      )}
      <FactRow id="diagnostics-memory" title={t('about.ram')}>
        {known(gigabytes(system?.ram_total_gb))}
      </FactRow>
      <FactRow id="diagnostics-python" title={t('about.python')}>
        {known(system?.python)}
      </FactRow>
      <FactRow id="diagnostics-tts" title={t('engineSidebar.tts')} icon={<AudioLines />}>
        {known(system?.model_checkpoint)}
      </FactRow>
      <FactRow id="diagnostics-asr" title={t('engineSidebar.asr')} icon={<Mic />}>
        {known(system?.asr_model)}
      </FactRow>
      <FactRow id="diagnostics-translator" title={t('about.translator')} icon={<Languages />}>
        {known(system?.translate_provider)}
      </FactRow>
      <FactRow id="diagnostics-data-directory" title={t('settings.data_directory')} icon={<FolderOpen />}>
        {known(system?.data_dir)}
      </FactRow>
      <FactRow id="diagnostics-outputs" title={t('settings.storage_child_outputs')}>
        {known(system?.outputs_dir)}
      </FactRow>
    </SettingsSection>
  );
}
