/*
 * Keeps one question about terms, whose list of models also decides whether the dialog is open.
 * Requirements come in through onModelLicenceRequired and are merged into that question; closing
 * empties it. The terms of each model are loaded by its repo_id and joined with its requirement
 * into what the acceptance footer works on. When the footer reports acceptance, the dialog either
 * closes or stays with a hint to retry.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { useQueries } from '@tanstack/react-query';
import { CircleCheck } from 'lucide-react';
import { Fragment, useEffect, useState } from 'react';
import { Dialog, DialogDescription, DialogHeader, DialogTitle } from '#page/components/ui/dialog.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { platformFamily } from '#page/lib/bridge.ts';
import { cn } from '#page/lib/cn.ts';
import { onModelLicenceRequired, type ModelLicenceRequirement } from '#page/lib/models/model-licence.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { modelLicenceQuery } from '#page/lib/models/licence-details.ts';
import { packModelFamily } from '#page/lib/models/packs.ts';
import { goesOnWithTerms } from '#page/lib/models/resolved-licence.ts';
import type { AcceptableModel } from './acceptable-model.ts';
import { LicenceAcceptanceFooter } from './acceptance-footer.tsx';
import { LicenceDialogContent } from './licence-dialog.tsx';
import { ModelLicenseIcon } from './licence-icon.tsx';
import { LicenceSection } from './licence-section.tsx';
import { LicenceTerms } from './licence-terms.tsx';

/**
 * Questions are replaced and never changed in place, because the gate compares them by identity.
 */
interface OpenQuestion {
  models: readonly ModelLicenceRequirement[];
  accepted: boolean;
}

/**
 * One shared object, used both as the first state and for closing.
 */
const NOTHING: OpenQuestion = { models: [], accepted: false };

/** What somebody is reading stays: further terms come after it. */
function withMore({ models, accepted }: OpenQuestion, more: readonly ModelLicenceRequirement[]): OpenQuestion {
  // Once accepted, the old models are done with, so a new request starts a fresh list. With A and
  // B still open, a request for B and C gives A, B, C; had they been accepted, it gives B, C.
  const open = accepted ? [] : models;
  const others = more.filter(({ repo_id }) => !open.some((model) => model.repo_id === repo_id));
  return { models: [...open, ...others], accepted: false };
}

/** Asks for the terms that any work was refused for, over whatever page shows. Only whoever was refused repeats the work. */
export function ModelLicenceGate() {
  const [question, setQuestion] = useState(NOTHING);
  // The last question that had models. It is set while rendering, which makes React render again
  // at once, and the identity test ends that after one round. Closing leaves it alone, so the
  // content doesn't go blank during the fade.
  const [shown, setShown] = useState(question);
  const open = question.models.length > 0;
  // The words stay while the window fades.
  if (open && shown !== question) setShown(question);

  // The update takes the previous state as its argument, so the single subscription made on mount
  // never works from an old question. The returned value is the effect's cleanup.
  useEffect(() => onModelLicenceRequired((models) => setQuestion((before) => withMore(before, models))), []);

  const close = () => setQuestion(NOTHING);
  // Not for terms that were asked for meanwhile.
  const accept = () => {
    // Where goesOnWithTerms holds for these models the window just closes; otherwise it stays open
    // with the accepted title and the retry hint.
    const next = goesOnWithTerms(question.models) ? NOTHING : { ...question, accepted: true };
    // Accepting takes time, and this closure still holds the question it began with. If the window
    // was closed or more terms came in meanwhile, the state is another object and is kept.
    setQuestion((now) => (now === question ? next : now));
  };
  return (
    <Dialog open={open} onOpenChange={(next) => !next && close()}>
      <LicenceDialogContent className="h-[min(48rem,100%-2rem)] sm:max-w-[56rem]">
        <Question {...shown} onAccepted={accept} onClose={close} />
      </LicenceDialogContent>
    </Dialog>
  );
}

interface QuestionProps extends OpenQuestion {
  onAccepted: () => void;
  onClose: () => void;
}

function Question({ models, accepted, onAccepted, onClose }: QuestionProps) {
  const { t } = useTranslation();
  // The results come in the order of the models, so one index serves terms, known, titles and
  // bodies alike.
  const terms = useQueries({ queries: models.map(({ repo_id }) => modelLicenceQuery(repo_id)) });
  const { data: catalogue } = useModelCatalogue();
  // Undefined for a model that the catalogue doesn't list, and for all of them until the catalogue
  // has loaded.
  const known = models.map(({ repo_id }) => catalogue?.models.find((model) => model.repo_id === repo_id));

  const acceptable = models.map((model, index): AcceptableModel => {
    const { data, isSuccess } = terms[index]!;
    const { repo_id, fingerprint, category } = model;
    const named = { fingerprint, required: true, accepted: false, category };
    // The order of the spreads matters. The requirement gives the starting values, a loaded
    // acceptance overrides them, its fingerprint included, and the last three fields can't be
    // overridden by either.
    return { ...named, ...data?.acceptance, repo_id, label: known[index]?.label ?? repo_id, termsLoaded: isSuccess };
  });
  const titles = known.map((model, index) =>
    model ? joinFacts([model.label, t(`sidebarTools.${packModelFamily(model)}`)]) : models[index]!.repo_id,
  );
  // The repo_id gets a line of its own only for a known model; for others it is already the title.
  const bodies = models.map(({ repo_id }, index) => (
    <Fragment key={repo_id}>
      {known[index] && <p className="font-mono text-xs wrap-anywhere text-muted-foreground">{repo_id}</p>}
      <LicenceTerms query={terms[index]!} />
    </Fragment>
  ));
  const mac = platformFamily() === 'mac';
  return (
    <>
      <DialogHeader className={cn('px-6', mac && 'justify-items-center text-center')}>
        <DialogTitle className={cn('flex items-center gap-2', mac && 'flex-col')}>
          <ModelLicenseIcon category="conditions" className={cn(mac && 'size-8')} />
          {t(accepted ? 'modelLicense.acceptedTitle' : 'modelLicense.requiredTitle')}
        </DialogTitle>
        {!accepted && <DialogDescription>{t('modelLicense.gateIntro')}</DialogDescription>}
      </DialogHeader>
      <LicenceAcceptanceFooter unbidden models={acceptable} onAccepted={onAccepted} onClose={onClose}>
        {accepted && (
          <p role="status" className="mb-4 flex items-center gap-1.5 font-medium">
            <CircleCheck aria-hidden className="text-success" />
            {t('modelLicense.retryHint')}
          </p>
        )}
        {models.length === 1 ? (
          <>
            <h3 className="font-medium wrap-anywhere">{titles[0]}</h3>
            <div className="grid gap-3">{bodies}</div>
          </>
        ) : (
          models.map(({ repo_id }, index) => (
            <LicenceSection key={repo_id} title={`${index + 1}. ${titles[index]}`} defaultOpen={index === 0}>
              {bodies[index]}
            </LicenceSection>
          ))
        )}
      </LicenceAcceptanceFooter>
    </>
  );
}
