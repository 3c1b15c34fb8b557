/*
 * Lays out what is known of a licence in one column: a coloured verdict, the permissions, the
 * source, and then the parts that fold. Nothing here fetches. One info object is chosen at the top
 * and handed down, so all parts speak of the same terms. Each part takes an undefined info, which
 * lets the view be drawn before the details arrive.
 */
import type { ReactNode } from 'react';
import { ExternalLink } from '#page/components/external-link.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { cn } from '#page/lib/cn.ts';
import {
  modelLicenseCategory,
  modelLicenseCategoryKey,
  modelLicenseUrl,
  type ModelLicenseCategory,
} from '#page/lib/models/model-licence.ts';
import type { LicenceAcceptance, LicenceInfo, ModelLicenceDetails } from '#shared/wire/model-terms.ts';
import { LicenceAcceptanceState } from './acceptance-state.tsx';
import { ModelLicenseIcon } from './licence-icon.tsx';
import { LicenceSection } from './licence-section.tsx';
import { TechnicalDetails } from './technical-details.tsx';
import { licenceVerdicts, verdictStyle } from './verdicts.ts';

interface ModelLicenceViewProps {
  details: ModelLicenceDetails | undefined;
  /** What the catalogue says, until the terms themselves are there. */
  infoFallback?: LicenceInfo | undefined;
  /** The last of the parts that fold. */
  extra?: ReactNode;
}

/** All that is known of a model's terms, the verdict first. */
export function ModelLicenceView({ details, infoFallback, extra }: ModelLicenceViewProps) {
  // The loaded info replaces the catalogue's as a whole. The two are never merged, so a field that
  // only the fallback has disappears once the details are there.
  const info = details?.info ?? infoFallback;
  return (
    <div className="grid gap-6">
      <Summary info={info} acceptance={details?.acceptance} />
      <Permissions info={info} />
      <Source info={info} />
      <div>
        <Variants variants={info?.variants} />
        <Notes notes={info?.notes} />
        <TechnicalDetails info={info} details={details} />
        {extra}
      </div>
    </div>
  );
}

/**
 * Keyed by the narrowed category, so a new category needs its ground here as well as its glyph and
 * tone in the icon, or the types no longer fit.
 */
const GROUNDS: Record<ModelLicenseCategory, string> = {
  commercial: 'bg-success/8',
  conditions: 'bg-warning-surface',
  noncommercial: 'bg-error-surface',
  unknown: 'bg-muted',
};

interface SummaryProps {
  info: LicenceInfo | undefined;
  acceptance: LicenceAcceptance | undefined;
}

function Summary({ info, acceptance }: SummaryProps) {
  const { t } = useTranslation();
  // An empty category counts as none, hence || and not ??: with '' in the info and 'conditions' in
  // the acceptance, the result is 'conditions'. The value is still raw here, so it is narrowed for
  // the ground below, and again by the icon itself.
  const category = info?.license_category || acceptance?.category;
  // Only 'cleared' reads as reviewed. Any other status, and no info at all, reads as not reviewed.
  const reviewed = t(info?.review_status === 'cleared' ? 'modelLicense.reviewed' : 'modelLicense.notReviewed');
  return (
    <section
      aria-label={t('modelLicense.summary')}
      className={cn('flex gap-3 rounded-lg p-4', GROUNDS[modelLicenseCategory(category)])}
    >
      <ModelLicenseIcon category={category} className="mt-1" />
      <div className="grid min-w-0 gap-1 wrap-anywhere">
        <p className="text-base font-semibold">{t(modelLicenseCategoryKey(category))}</p>
        <p>{info?.license || acceptance?.license || t('common.unknown')}</p>
        <p className="text-xs text-muted-foreground">{`${reviewed} · ${t('modelLicense.categoryHint')}`}</p>
        {acceptance && <LicenceAcceptanceState acceptance={acceptance} />}
      </div>
    </section>
  );
}

const Part = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-2">
    <h3 className="font-medium text-muted-foreground">{title}</h3>
    {children}
  </section>
);

/**
 * Each row holds the key into the verdicts, then the translation keys of the label and the hint.
 * The const assertion keeps them as literal types, so that a key can index the verdicts. The order
 * here is the order on screen.
 */
const PERMISSIONS = [
  ['model', 'modelLicense.permModel', 'modelLicense.permModelHint'],
  ['outputs', 'modelLicense.permOutputs', 'modelLicense.permOutputsHint'],
  ['redistribution', 'modelLicense.permRedistribution', 'modelLicense.permRedistributionHint'],
  ['voice', 'modelLicense.permVoice', 'modelLicense.permVoiceHint'],
] as const;

function Permissions({ info }: { info: LicenceInfo | undefined }) {
  const { t } = useTranslation();
  // Worked out once for all rows; each row then looks up its own permission.
  const verdicts = licenceVerdicts(info);
  return (
    <Part title={t('modelLicense.sectionAllows')}>
      <dl className="divide-y">
        {PERMISSIONS.map(([permission, label, hint]) => {
          // Two lookups in a row: the permission gives a verdict, and the verdict gives its words,
          // icon and tone. The icon is renamed with a capital because JSX takes a lower-case name
          // for an HTML element.
          const { label: verdict, icon: Icon, tone } = verdictStyle[verdicts[permission]];
          return (
            <div key={permission} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2">
              <dt className="min-w-0 flex-[1_1_16rem]">
                <span className="font-medium">{t(label)}</span>
                <span className="block text-xs text-muted-foreground">{t(hint)}</span>
              </dt>
              <dd className="flex w-44 items-center gap-1.5">
                <Icon aria-hidden className={cn('size-4', tone)} />
                <span className="min-w-0 wrap-anywhere">{t(verdict)}</span>
              </dd>
            </div>
          );
        })}
      </dl>
    </Part>
  );
}

/**
 * Every address from the licence data goes through modelLicenseUrl before it becomes a link. Use
 * this for new links too, rather than ExternalLink with a raw address.
 */
const LicenceLink = ({ href, children }: { href: string | undefined; children: ReactNode }) => (
  <ExternalLink href={modelLicenseUrl(href)}>{children}</ExternalLink>
);

function Source({ info }: { info: LicenceInfo | undefined }) {
  const { t } = useTranslation();
  // Uses the same check as the links themselves, so the hint about external pages depends on what
  // that check accepts and not on whether an address was merely sent.
  const hasLink = [info?.evidence_url, info?.source_url].some(modelLicenseUrl);
  return (
    <Part title={t('modelLicense.sectionSource')}>
      <div className="flex flex-wrap items-center gap-2">
        <p className="me-auto min-w-0 wrap-anywhere">
          <span className="text-muted-foreground">{t('modelLicense.rightsHolder')}</span>{' '}
          {info?.credit || t('common.unknown')}
        </p>
        <LicenceLink href={info?.evidence_url}>{t('modelLicense.readLicence')}</LicenceLink>
        <LicenceLink href={info?.source_url}>{t('modelLicense.modelPage')}</LicenceLink>
      </div>
      {hasLink && <p className="text-xs text-muted-foreground">{t('modelLicense.external')}</p>}
    </Part>
  );
}

function Variants({ variants }: Pick<LicenceInfo, 'variants'>) {
  const { t } = useTranslation();
  // No list and an empty list both draw nothing; otherwise an empty one would get a section with a
  // 0 in its badge.
  if (!variants?.length) return null;
  // Each variant shows its own category, which may differ from the one in the summary. The id
  // stands in for an empty label, and absent observations are filtered out so that they leave no
  // blank lines.
  return (
    <LicenceSection title={t('modelLicense.sectionVariants')} count={variants.length}>
      <p className="text-muted-foreground">{t('modelLicense.variantsHint')}</p>
      <ul className="grid gap-3">
        {variants.map(({ id, label, license_category, observations, evidence_url }) => (
          <li key={id} className="flex flex-wrap items-start gap-2">
            <ModelLicenseIcon category={license_category} className="mt-0.5" />
            <div className="min-w-0 flex-[1_1_12rem] wrap-anywhere">
              <p className="font-medium">{label || id}</p>
              {[t(modelLicenseCategoryKey(license_category)), observations?.output_terms, observations?.license_status]
                .filter(Boolean)
                .map((text) => (
                  <p key={text} className="text-xs text-muted-foreground">
                    {text}
                  </p>
                ))}
            </div>
            <LicenceLink href={evidence_url}>{t('modelLicense.readLicence')}</LicenceLink>
          </li>
        ))}
      </ul>
    </LicenceSection>
  );
}

function Notes({ notes }: Pick<LicenceInfo, 'notes'>) {
  const { t } = useTranslation();
  // Covers an empty text as well as none, so there is no section that unfolds to its introduction
  // alone.
  if (!notes) return null;
  // The notes are marked as English whatever the language of the page, so that screen readers
  // pronounce them as such. Their own line breaks are kept, and long words may break.
  return (
    <LicenceSection title={t('modelLicense.sectionNotes')}>
      <p className="text-muted-foreground">{t('modelLicense.notes')}</p>
      <p lang="en" dir="auto" className="wrap-anywhere whitespace-pre-wrap">
        {notes}
      </p>
    </LicenceSection>
  );
}
