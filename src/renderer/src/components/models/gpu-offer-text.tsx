/*
 * Puts a GPU offer into words: the card, the download it takes, and a licence note where one
 * applies.
 */
import { useTranslation } from '#page/i18n/index.ts';
import type { GpuOffer } from '#shared/wire/engines.ts';

/** The offer in words, wherever it is made. */
export function GpuOfferText({ offer }: { offer: GpuOffer }) {
  const { t } = useTranslation();
  // A size of 0 reads as no download, just like a missing one. The licence note needs an explicit
  // false, so a missing value shows nothing.
  const { gpu_name: gpu = '', quant = '', shared_memory, download_mb: size, licence_accepted } = offer;
  return (
    <>
      <p>
        {`${t(shared_memory ? 'gpuOffer.body_shared' : 'gpuOffer.body', { gpu, quant })} `}
        {size ? t('gpuOffer.download', { size }) : t('gpuOffer.no_download')}
      </p>
      {licence_accepted === false && <p className="text-xs text-muted-foreground">{t('gpuOffer.licence')}</p>}
    </>
  );
}
