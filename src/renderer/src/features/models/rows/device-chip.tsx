/*
 * Shows the compute runtime of an engine as a muted badge with a vendor icon.
 */
import { ComputeVendorIcon } from '#page/components/models/compute-vendor-icon.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { formatComputeRuntime } from '#page/lib/engines/compute-runtime.ts';
import { StatusBadge } from './badges.tsx';

/** What an engine runs on. */
export function DeviceChip({ device, title }: { device?: string | null | undefined; title?: string | undefined }) {
  const { t } = useTranslation();
  // An empty string counts as no device as well. The value `unknown` does draw a badge, with a
  // translated word in place of a runtime name.
  if (!device) return null;
  return (
    <StatusBadge tone="muted" title={title}>
      <ComputeVendorIcon runtime={device} className="size-3.5" />
      {device === 'unknown' ? t('common.unknown') : formatComputeRuntime(device)}
    </StatusBadge>
  );
}
