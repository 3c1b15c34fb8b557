/*
 * Lists the versions, dates and hashes behind a model's terms, then the history of acceptances and
 * withdrawals. The version rows come from the info, which may be the catalogue's, while the hash
 * of the terms and the history need the loaded details. Until those arrive, the hash reads as
 * unknown and the history as empty.
 */
import type { ReactNode } from 'react';
import { useTranslation } from '#page/i18n/index.ts';
import type { LicenceHistoryEntry, LicenceInfo, ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { CopyValue } from './copy-value.tsx';
import { LicenceSection } from './licence-section.tsx';
import { formatLicenceDate } from './licence-texts.ts';

interface TechnicalDetailsProps {
  info: LicenceInfo | undefined;
  details: ModelLicenceDetails | undefined;
}

/**
 * Hands an absent or empty value back as it is, and that is what lets a row fall through to the
 * word for unknown. An element would always count as a value.
 */
const copyable = (value: string | undefined) => value && <CopyValue value={value} />;

/** Which versions the terms were read for, and every acceptance so far. */
export function TechnicalDetails({ info, details }: TechnicalDetailsProps) {
  const { t, i18n } = useTranslation();
  // The label is also the React key, so two rows must not share one. The registry row tests its
  // parts first because a fragment counts as a value even when empty: with a version alone it
  // shows that version, with neither it reads as unknown.
  const rows: [string, ReactNode][] = [
    [t('modelLicense.modelVersion'), copyable(info?.runtime_revision)],
    [t('modelLicense.evidenceVersion'), copyable(info?.evidence_revision)],
    [t('modelLicense.checked'), formatLicenceDate(info?.evidence_checked_at, i18n.language)],
    [t('modelLicense.termsHash'), copyable(details?.acceptance?.fingerprint)],
    [
      t('modelLicense.registry'),
      (info?.registry_version || info?.registry_digest) && (
        <>
          {info.registry_version} {copyable(info.registry_digest)}
        </>
      ),
    ],
  ];
  return (
    <LicenceSection title={t('modelLicense.sectionTechnical')}>
      <dl className="grid gap-1">
        {rows.map(([label, value]) => (
          <div key={label} className="flex min-h-6 flex-wrap items-center justify-between gap-x-4">
            <dt className="text-muted-foreground">{label}</dt>
            <dd>{value || t('common.unknown')}</dd>
          </div>
        ))}
      </dl>
      <h4 className="font-medium">{t('modelLicense.history')}</h4>
      <HistoryList history={details?.history ?? []} />
    </LicenceSection>
  );
}

function HistoryList({ history }: { history: readonly LicenceHistoryEntry[] }) {
  const { t, i18n } = useTranslation();
  // Also what shows before the details are there, because the caller then passes an empty list.
  if (history.length === 0) return <p className="text-muted-foreground">{t('modelLicense.historyEmpty')}</p>;
  // Only 'withdrawn' is told apart; any other action reads as accepted. An entry without a date
  // says so, while one whose date can't be parsed shows it as it was sent.
  return (
    <ol className="grid list-decimal gap-1 ps-5 marker:text-muted-foreground">
      {history.map(({ action, at, fingerprint, app_version }, index) => (
        <li key={index}>
          <span className="flex min-h-6 flex-wrap items-center gap-x-3">
            {t(action === 'withdrawn' ? 'modelLicense.historyWithdrawn' : 'modelLicense.historyAccepted')}
            <span>{formatLicenceDate(at, i18n.language) ?? t('modelLicense.dateNotRecorded')}</span>
            {copyable(fingerprint)}
            {app_version && (
              <span className="text-muted-foreground">{`${t('modelLicense.appVersion')} ${app_version}`}</span>
            )}
          </span>
        </li>
      ))}
    </ol>
  );
}
