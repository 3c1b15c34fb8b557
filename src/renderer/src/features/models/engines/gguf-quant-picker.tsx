/*
 * Shows which weight size the engine is set to, lets the user change it, offers a download when
 * the selected size is not installed, and adds notes on what stands in the way. One status object
 * from useGgufQuants feeds the whole view. No choice is kept in local state here, so a new pick
 * shows once the status has been fetched again. The picker passes that same status on to
 * QuantNotes, which derives its lines from it without a request of its own.
 */
import { Download } from 'lucide-react';
import { SettingsActionError } from '#page/components/settings/settings-action-error.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#page/components/ui/select.tsx';
import { useTranslation, type Translate } from '#page/i18n/index.ts';
import type { GgufQuantStatus } from '#shared/wire/engines.ts';
import { MIB } from '#shared/utils/sizes.ts';
import { useGgufQuants } from './gguf-quants.ts';

const AUTO = 'auto';
/**
 * A count that is undefined is taken as 0, so an unknown total reads 0 and not NaN. The result is
 * a whole number: 2.5 times MIB reads 3.
 */
const mb = (bytes = 0) => Math.round(bytes / MIB);

/**
 * These words complete the text keys that start with ggufQuant.runtime_, so a word added here
 * needs a text of that name.
 */
const RUNTIME_PROBLEMS = ['missing', 'placeholder', 'integrity', 'quarantined', 'other'] as const;

function targetText({ hardware: { backend, gpu_name, device } }: GgufQuantStatus, t: Translate): string {
  // The fallback uses || so that an empty gpu_name also gives way to device.
  if (backend === 'vulkan') return t('ggufQuant.target_vulkan', { device: gpu_name || device || '' });
  return t(backend === 'cpu' ? 'ggufQuant.target_cpu' : 'ggufQuant.target_unverified');
}

/**
 * A quant that the options don't list is shown by its own name, and a missing one as an empty
 * text.
 */
const tagOf = ({ options }: GgufQuantStatus, quant = '') => options.find((one) => one.quant === quant)?.tag ?? quant;

/** Smaller weights load faster and sound a little worse: which ones the engine uses. */
export function GgufQuantPicker() {
  const { t } = useTranslation();
  const quants = useGgufQuants();
  const { status, busy } = quants;
  if (!status) return null;
  const { options, recommended, selected, selection_source } = status;
  // Texts by select value, for the closed dropdown. The rows in the open list word the sizes
  // differently, with megabytes and whether they are installed.
  const labels = {
    [AUTO]: t('ggufQuant.auto', { quant: tagOf(status, recommended), target: targetText(status, t) }),
    ...Object.fromEntries(options.map(({ quant, tag }) => [quant, tag])),
  };
  // This looks at the selected size whatever its source, so the download button can also appear
  // under the automatic entry. A selected size that is absent from the options gives no button.
  const wanted = options.find(({ quant, installed }) => quant === selected && !installed);
  return (
    <div className="grid w-full grid-cols-[minmax(0,1fr)] gap-2 text-xs text-muted-foreground">
      <div className="flex flex-wrap items-center gap-2">
        <span className="text-sm font-medium text-foreground">{t('ggufQuant.label')}</span>
        <Select
          items={labels}
          value={selection_source === 'settings' ? status.selection : AUTO}
          disabled={busy || selection_source === 'env'}
          onValueChange={(quant) => quant && void quants.select(quant)}
        >
          <SelectTrigger aria-label={t('ggufQuant.label')}>
            <SelectValue />
          </SelectTrigger>
          <SelectContent className="w-auto">
            <SelectItem value={AUTO}>{labels[AUTO]}</SelectItem>
            {options.map(({ quant, tag, installed, approx_size_mb: size }) => (
              <SelectItem key={quant} value={quant}>
                {t(installed ? 'ggufQuant.option_installed' : 'ggufQuant.option', { quant: tag, size })}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        {wanted && (
          <Button variant="outline" disabled={busy} onClick={() => void quants.download(wanted.quant)}>
            <Download aria-hidden />
            {t('ggufQuant.download', { quant: wanted.tag, size: wanted.approx_size_mb })}
          </Button>
        )}
      </div>
      <QuantNotes status={status} />
      {quants.failed && (
        <SettingsActionError title={t('ggufQuant.download_failed')} detail={quants.detail} onDismiss={quants.dismiss} />
      )}
    </div>
  );
}

/** What keeps the choice from being what the engine speaks with. */
function QuantNotes({ status }: { status: GgufQuantStatus }) {
  const { t } = useTranslation();
  const { options, selected, selection_source, env_var = '', download, in_use, runtime } = status;
  // The problem counts only while the runtime is not ready, and a word outside the list gives no
  // note. This note and the one on missing weights therefore exclude each other.
  const problem = RUNTIME_PROBLEMS.find((one) => !runtime.ready && one === runtime.problem);
  // Comparing with true makes a selected size that the options don't list count as missing too.
  const missing = options.find(({ quant }) => quant === selected)?.installed !== true;
  return (
    <>
      {selection_source === 'env' && (
        <p>{t('ggufQuant.env_pinned', { env: env_var, quant: tagOf(status, selected) })}</p>
      )}
      {download?.state === 'running' && (
        <output className="tabular-nums">
          {t('ggufQuant.downloading', {
            quant: tagOf(status, download.quant),
            done: mb(download.bytes_done),
            total: mb(download.bytes_total),
          })}
        </output>
      )}
      {in_use && in_use !== selected && <p>{t('ggufQuant.using_installed', { quant: tagOf(status, in_use) })}</p>}
      {problem && <p className="text-destructive-foreground">{t(`ggufQuant.runtime_${problem}`)}</p>}
      {runtime.ready && !in_use && missing && <p>{t('ggufQuant.weights_missing')}</p>}
    </>
  );
}
