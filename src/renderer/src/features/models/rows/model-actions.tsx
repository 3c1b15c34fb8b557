/*
 * Decides which facts and controls a model's row shows, in the order downloading, installed, and
 * not or only partly installed. Nothing is fetched here: the job's state comes in as `info`, while
 * presses and the pending mark go through the shared `ops`. `ops.pending` is compared with the
 * model's `repo_id` to find the row concerned, and with null to lock the actions that must wait
 * for any other. Removal and reinstallation go through request calls, without a dialog of their
 * own here.
 */
import { joinFacts } from '#page/i18n/joined.ts';
import { CircleCheck, Download, RotateCcw, Trash2, TriangleAlert, Wrench } from 'lucide-react';
import { useState, type ReactNode } from 'react';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { Spinner } from '#page/components/ui/spinner.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation } from '#page/i18n/index.ts';
import { formatComputeRuntime } from '#page/lib/engines/compute-runtime.ts';
import { fmtBytes, fmtGb } from '#page/lib/format/bytes.ts';
import { sizeIn } from '#page/lib/format/size-in.ts';
import { useCountdown } from '#page/lib/hooks/use-countdown.ts';
import { useFocusOnSuccessor } from '#page/lib/hooks/use-focus-on-successor.ts';
import type { CatalogueModel, LoadedModel } from '#shared/wire/models.ts';
import { openTerms } from '../terms/acceptable-model.ts';
import { licenceOf, ModelLicenseDialog } from '../terms/model-license-dialog.tsx';
import { StatusBadge } from './badges.tsx';
import type { ModelJobInfo, ModelOps } from './model-ops.ts';
import { RowControls, RowFacts, RowProgress } from './row-lines.tsx';

interface ModelProps {
  model: CatalogueModel;
  ops: ModelOps;
}

interface ModelActionsProps extends ModelProps {
  info: ModelJobInfo;
  /** Chooses the model, where it can be chosen. */
  select?: ReactNode;
  /** Whether it can also be taken out of memory, deleted and installed anew. */
  maintenance?: boolean;
  /** False while something else comes first, or brings the model. */
  installable?: boolean;
}

/** All that can be done with a model now, and how it stands. Belongs into `RowLines`. */
export function ModelActions({ model, ops, info, select, maintenance = true, installable = true }: ModelActionsProps) {
  // The joined text changes when one of the three flags flips, for example from `true,false,false`
  // to `false,true,false` when a download ends. Those are the moments at which the pressed button
  // gives way to other controls, and whichever container is drawn then receives the hook's props.
  const controls = useFocusOnSuccessor([info.downloading, model.installed, model.incomplete].join());
  // An incomplete model shows the bytes already on disk, if there are some, and otherwise its
  // nominal size. With 900000000 bytes on disk and `size_gb` 3, it shows the former while
  // incomplete and the 3 GB once complete. A size of zero or none shows nothing.
  const size = sizeText(model);
  // Tested before `installed`, so a model that is downloaded again shows its progress instead of
  // its maintenance buttons. Until the job has a view, the progress line stays empty.
  if (info.downloading)
    return (
      <RowProgress {...controls}>
        {info.view && (
          <InstallProgress
            view={info.view}
            busy={ops.pending === model.repo_id}
            onCancel={() => void ops.cancel(model.repo_id)}
          />
        )}
      </RowProgress>
    );
  if (model.installed)
    return (
      <>
        <RowFacts>
          {size && <bdi>{size}</bdi>}
          <TermsState model={model} />
        </RowFacts>
        <RowControls {...controls}>
          {maintenance && <Residency model={model} ops={ops} />}
          {select}
          {maintenance && <ReinstallButton model={model} ops={ops} />}
          {maintenance && <DeleteButton model={model} ops={ops} />}
        </RowControls>
      </>
    );
  // Repair is offered for an incomplete model even where `installable` is false, since its files
  // are partly there already. `select` is left out: a model that is not installed cannot be chosen
  // here.
  return (
    <>
      <RowFacts>
        {size && <bdi>{size}</bdi>}
        {model.incomplete && <IncompleteMark />}
      </RowFacts>
      <RowControls {...controls}>
        {(installable || model.incomplete) && <InstallButton model={model} ops={ops} retryAt={info.retryAt} />}
        {model.incomplete && maintenance && <DeleteButton model={model} ops={ops} />}
      </RowControls>
    </>
  );
}

/** Nothing for what is a part of the program. */
const sizeText = ({ incomplete, size_on_disk_bytes, size_gb }: CatalogueModel) =>
  incomplete && size_on_disk_bytes ? fmtBytes(size_on_disk_bytes) : size_gb ? fmtGb(size_gb) : undefined;

/**
 * Only an explicit false marks the dependencies as incomplete; a missing value does not.
 */
const lacksTerms = (model: CatalogueModel) =>
  model.license_dependencies_complete === false || openTerms(model).length > 0;

/** Installed, unless its terms keep it from being used: the mark then leads to them. */
function TermsState({ model }: { model: CatalogueModel }) {
  const { t } = useTranslation();
  // The dialog stands outside the choice between button and badge, so it stays mounted when
  // accepted terms turn one into the other, and closes through `onClose` alone.
  const [asked, setAsked] = useState(false);
  return (
    <>
      {lacksTerms(model) ? (
        <Button
          variant="ghost"
          size="xs"
          className="h-5 rounded-full bg-warning-surface text-warning-foreground hover:bg-warning-surface hover:underline"
          onClick={() => setAsked(true)}
        >
          <TriangleAlert aria-hidden />
          {t('modelLicense.acceptNeeded')}
        </Button>
      ) : (
        <StatusBadge tone="installed">
          <CircleCheck aria-hidden />
          {t('modelMaintenance.installed')}
        </StatusBadge>
      )}
      <ModelLicenseDialog {...licenceOf(model)} open={asked} onClose={() => setAsked(false)} />
    </>
  );
}

/**
 * Draws nothing for a model that is installed but not loaded. Unloading is locked only by this
 * model's own pending operation, whereas installing, reinstalling and deleting wait for any.
 */
function Residency({ model, ops }: ModelProps) {
  const { t } = useTranslation();
  const resident = ops.residentFor(model);
  if (!resident) return null;
  return (
    <>
      <InMemory resident={resident} />
      {resident.unloadable && (
        <Button
          variant="ghost"
          size="xs"
          disabled={ops.pending === model.repo_id}
          onClick={() => void ops.unload(model)}
        >
          {t('modelMaintenance.unload')}
        </Button>
      )}
    </>
  );
}

function InMemory({ resident: { device, vram_mb } }: { resident: LoadedModel }) {
  const { t } = useTranslation();
  // Without a device the runtime is falsy, and the badge has just the in-memory text to show. The
  // hint rounds the memory to whole megabytes, so 1536.4 becomes 1536.
  const runtime = device && formatComputeRuntime(device);
  const hint = [
    t('modelMaintenance.inMemoryDescription'),
    runtime,
    vram_mb && `${sizeIn('MB', Math.round(vram_mb))} VRAM`,
  ];
  return (
    <StatusBadge tone="muted" title={joinFacts(hint)}>
      {joinFacts([t('modelMaintenance.inMemory'), runtime])}
    </StatusBadge>
  );
}

function IncompleteMark() {
  const { t } = useTranslation();
  return (
    <StatusBadge tone="warning" title={t('modelMaintenance.repairDescription')}>
      <TriangleAlert aria-hidden />
      {t('modelMaintenance.incomplete')}
    </StatusBadge>
  );
}

/** Downloads a model, or what is missing of it. */
function InstallButton({ model, ops, retryAt }: ModelProps & { retryAt: number }) {
  const { t } = useTranslation();
  const left = useCountdown(retryAt);
  // `pending` holds one repository id, or null when idle. The row it names shows the spinner,
  // while the install buttons of all rows are locked.
  const starting = ops.pending === model.repo_id;
  const Icon = model.incomplete ? Wrench : Download;
  const label = model.incomplete ? 'modelMaintenance.repair' : 'modelMaintenance.download';
  // A model counts as supported unless this is explicitly false, so a missing value does not lock
  // the button.
  const unsupported = model.supported === false;
  // The waiting time comes first in the label: with 12 seconds left it shows that countdown, even
  // for a repair. After that, an unsupported model reads as unavailable, except that an incomplete
  // one keeps the repair label, locked and without an icon.
  return (
    <Button
      variant="outline"
      size="xs"
      disabled={ops.pending !== null || unsupported || left > 0}
      aria-busy={starting}
      onClick={() => void ops.install(model.repo_id)}
    >
      {starting ? <Spinner /> : !unsupported && <Icon aria-hidden />}
      {left > 0
        ? t('modelMaintenance.retryAfter', { seconds: left })
        : unsupported && !model.incomplete
          ? t('modelSettings.unavailable')
          : t(label)}
    </Button>
  );
}

function ReinstallButton({ model, ops }: ModelProps) {
  const { t } = useTranslation();
  return (
    <IconTool
      size="icon-xs"
      label={t('modelMaintenance.reinstall')}
      disabled={ops.pending !== null}
      onClick={() => ops.requestReinstall(model)}
    >
      <RotateCcw />
    </IconTool>
  );
}

/**
 * Used here for installed models and for partial downloads, whose files also take up space.
 */
export function DeleteButton({ model, ops }: ModelProps) {
  const { t } = useTranslation();
  return (
    <IconTool
      size="icon-xs"
      className="-me-1"
      label={t('modelMaintenance.delete')}
      disabled={ops.pending !== null}
      onClick={() => ops.requestDelete(model)}
    >
      <Trash2 />
    </IconTool>
  );
}
