/*
 * Shows the section that takes a model through a checked installation: prepare a plan, read it,
 * tick the acknowledgement, commit. All state of that sequence lives in the `review` object handed
 * in; the components here only draw it and call its functions. The button prepares until the
 * review is ready and commits from then on, and once the download is completed it gives way to a
 * status line. The plan's sources, components and documents appear as soon as there is a plan,
 * even if something still blocks it.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useId, type ReactNode } from 'react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { ExternalLink } from '#page/components/external-link.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Callout } from '#page/components/ui/callout.tsx';
import { Checkbox } from '#page/components/ui/checkbox.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { useTranslation, type PlainKey } from '#page/i18n/index.ts';
import { modelLicenseUrl } from '#page/lib/models/model-licence.ts';
import type { LicenceInfo, ModelInstallPlan } from '#shared/wire/model-terms.ts';
import { LicenceSection } from './licence-section.tsx';
import type { ReviewedInstall } from './use-reviewed-install.ts';

/**
 * Words for the blocker codes that the page knows. The keys are plain strings because the codes
 * come in with the data, so a lookup can miss and has to go through `blockerKey`.
 */
const BLOCKERS: Readonly<Record<string, PlainKey>> = {
  component_closure_incomplete: 'modelLicense.blockerComponents',
  artifact_manifest_unverified: 'modelLicense.blockerArtifacts',
  terms_unverified: 'modelLicense.blockerTerms',
  runtime_revision_unverified: 'modelLicense.blockerRuntime',
  evidence_revision_mismatch: 'modelLicense.blockerMismatch',
  upstream_access_unverified: 'modelLicense.blockerAccess',
  variant_provenance_unverified: 'modelLicense.blockerVariant',
};
/**
 * `Object.hasOwn` keeps a code such as `constructor` from finding a member that every object
 * inherits. A code without an entry gets the general text for unknown, so it still takes up a line
 * in the list instead of vanishing.
 */
const blockerKey = (code: string): PlainKey =>
  (Object.hasOwn(BLOCKERS, code) && BLOCKERS[code]) || 'modelLicense.unknown';

interface VerifiedInstallProps {
  /**
   * Shown as text only; the calls that prepare and commit take no argument from here.
   */
  repoId: string;
  /**
   * Undefined as long as there is no licence information. The prepare button stays disabled until
   * then, and only the plan can contribute blockers.
   */
  info: LicenceInfo | undefined;
  /**
   * Its `open` and `acknowledged` may be undefined, which is read as false, so the section and the
   * checkbox are controlled from the first render.
   */
  review: ReviewedInstall;
}

/** An installation of exactly the files that were reviewed, as an offer beside the usual one. */
export function VerifiedInstall({ repoId, info, review }: VerifiedInstallProps) {
  const { t } = useTranslation();
  // `busy` is undefined at rest and otherwise names the step that runs, which is why it is
  // compared with undefined or with `commit` and not used as a plain boolean.
  const { plan, busy } = review;
  // Licence and plan can report the same blocker, and the codes serve as React keys, so duplicates
  // must go. With `terms_unverified` from the licence and `terms_unverified`,
  // `runtime_revision_unverified` from the plan, the list has two lines, in the order of first
  // appearance.
  const blockers = [...new Set([...(info?.blockers ?? []), ...(plan?.blockers ?? [])])];
  return (
    <LicenceSection
      title={t('modelLicense.sectionVerified')}
      open={review.open ?? false}
      onOpenChange={(open) => review.setOpen(open)}
    >
      <p>{t('modelLicense.preview')}</p>
      <p className="text-muted-foreground">{t('modelLicense.disclaimer')}</p>
      <p className="wrap-anywhere">{joinFacts([repoId, t('modelLicense.backendHere')])}</p>
      {blockers.length > 0 && (
        <Group title={t('modelLicense.unresolved')}>
          <ul className="list-disc ps-5 marker:text-muted-foreground">
            {blockers.map((code) => (
              <li key={code}>{t(blockerKey(code))}</li>
            ))}
          </ul>
        </Group>
      )}
      {plan && <Plan plan={plan} review={review} />}
      {review.failed && <Callout tone="error" title={t('modelLicense.failed')} />}
      {review.completed && <p role="status">{t('modelLicense.downloaded')}</p>}
      {!review.completed && (
        <div className="flex items-center justify-end gap-3">
          {busy && (
            <p role="status" className="flex items-center gap-2 text-muted-foreground">
              <Spinner />
              {t('common.loading')}
            </p>
          )}
          {review.ready ? (
            <Button disabled={busy !== undefined || !review.acknowledged} onClick={review.commit}>
              {t('modelLicense.commit')}
            </Button>
          ) : (
            <Button variant="outline" disabled={busy !== undefined || !info} onClick={() => void review.prepare()}>
              {t('modelLicense.prepare')}
            </Button>
          )}
        </div>
      )}
    </LicenceSection>
  );
}

/**
 * Keeps a heading with its content; the heading shows even if there is nothing below it, as with a
 * plan that has no components.
 */
const Group = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-1">
    <h4 className="font-medium">{title}</h4>
    {children}
  </section>
);

/**
 * Lists what would be installed and under which documents, each with its SHA-256 so that a reader
 * can compare. The acknowledgement and its checkbox come only with a ready review; a blocked one
 * ends at the status line.
 */
function Plan({ plan, review }: { plan: ModelInstallPlan; review: ReviewedInstall }) {
  const { t } = useTranslation();
  // Ties the label to the checkbox with an id that stays unique if several plans are on the page.
  const tick = useId();
  // May be absent, hence the optional reads below. Its prompt id and version are shown next to the
  // plan's digest, so what is being acknowledged can be identified.
  const { acknowledgement } = plan;
  return (
    <>
      <p className="wrap-anywhere">{`${t('modelLicense.downloadSource')}: ${plan.source}`}</p>
      <Group title={t('modelLicense.components')}>
        {plan.components?.map(({ id, credit, license, revision, artifacts }) => (
          <Disclosure key={id} label={id} className="ps-5 text-xs wrap-anywhere">
            <p>{joinFacts([credit, license])}</p>
            <p className="font-mono">{revision || t('common.unknown')}</p>
            {artifacts?.map(({ path, sha256 }) => (
              <p key={path}>{joinFacts([path, `SHA-256: ${sha256}`])}</p>
            ))}
          </Disclosure>
        ))}
      </Group>
      <Group title={t('modelLicense.documents')}>
        {plan.documents?.map(({ id, title, sha256, text, source_url }) => (
          <Disclosure key={id} label={title} className="ps-5">
            <div className="grid justify-items-start gap-2">
              <p className="text-xs wrap-anywhere">{`SHA-256: ${sha256}`}</p>
              <p className="max-h-80 w-full overflow-y-auto rounded-md bg-muted p-3 wrap-anywhere whitespace-pre-wrap">
                {text}
              </p>
              <ExternalLink href={modelLicenseUrl(source_url)}>{t('modelLicense.readLicence')}</ExternalLink>
            </div>
          </Disclosure>
        ))}
      </Group>
      <p role="status" className="font-medium">
        {t(review.ready ? 'modelLicense.ready' : 'modelLicense.blocked')}
      </p>
      {review.ready && (
        <>
          <p>{acknowledgement?.text}</p>
          <p className="text-xs text-muted-foreground wrap-anywhere">
            {joinFacts([acknowledgement?.prompt_id, acknowledgement?.prompt_version, plan.plan_digest])}
          </p>
          <label htmlFor={tick} className="flex items-start gap-2.5">
            <Checkbox
              id={tick}
              className="mt-0.5"
              checked={review.acknowledged ?? false}
              disabled={review.busy === 'commit'}
              onCheckedChange={review.acknowledge}
            />
            <span className="min-w-0">{t('modelLicense.acknowledge')}</span>
          </label>
        </>
      )}
    </>
  );
}
