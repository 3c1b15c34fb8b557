/*
 * Shows model downloads, compute devices and failure messages. Sample jobs pass through
 * describeInstall, which turns a job into the view that InstallProgress draws, so the samples take
 * the same display path as real data. Below them, each model in the catalogue gets a row whose
 * buttons act on a real install. The samples only ever get a handler that does nothing.
 */
import { PipelineFailure } from '#page/components/failure/pipeline-failure.tsx';
import { ComputeVendorIcon } from '#page/components/models/compute-vendor-icon.tsx';
import { InstallProgress } from '#page/components/models/install-progress.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { formatComputeRuntime } from '#page/lib/engines/compute-runtime.ts';
import { fmtGb } from '#page/lib/format/bytes.ts';
import { useModelCatalogue } from '#page/lib/models/catalogue.ts';
import { describeInstall, type ModelInstallJob } from '#page/lib/models/install-view.ts';
import { useModelInstall } from '#page/lib/models/use-model-install.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { GIB } from '#shared/utils/sizes.ts';
import { Section } from './section.tsx';

/**
 * The repo_id is left out because the render adds the same one to each job. The downloading
 * entries differ in what is known: with a total, rate and remaining time, with bytes done only,
 * and with done equal to total. The figures are literals and are not derived from each other.
 * Date.now() runs once, when the module loads, so retry_at lies 20 seconds after that moment and
 * not after a render.
 */
const states: Omit<ModelInstallJob, 'repo_id'>[] = [
  { state: 'queued' },
  { state: 'downloading', bytes_done: 0.4 * GIB, total_bytes: 1.9 * GIB, rate: 12e6, eta_seconds: 130 },
  { state: 'downloading', bytes_done: 0.4 * GIB },
  { state: 'downloading', bytes_done: 1, total_bytes: 1 },
  { state: 'cancelling', bytes_done: 0.4 * GIB, total_bytes: 1.9 * GIB },
  { state: 'cancelled' },
  { state: 'done' },
  { state: 'failed', error: 'The file is damaged', retry_at: Date.now() + 20_000 },
  { state: 'failed', error: 'No space left on device', docs_topic: 'DISK_SPACE_LOW' },
];
const nothing = () => {};

/** Downloads in every state, then the real ones of the running speech backend. */
export function DownloadSection() {
  // Until the catalogue has loaded, data is undefined and the optional chaining renders no model
  // rows, while the samples show regardless. The samples use their index as key because the list
  // is constant and several entries share the same state name.
  const { data } = useModelCatalogue();
  return (
    <Section title="Downloads">
      {states.map((job, index) => (
        <InstallProgress
          key={index}
          name="Voice model, small"
          view={describeInstall({ repo_id: 'a/b', ...job })}
          onCancel={nothing}
          onRetry={nothing}
          onDismiss={nothing}
        />
      ))}
      {data?.models.map((model) => (
        <ModelRow key={model.repo_id} model={model} />
      ))}
    </Section>
  );
}

/**
 * A component of its own so that the install hook runs once per model. Hooks can't be called
 * inside the map above, where their number would change with the length of the catalogue.
 */
function ModelRow({ model }: { model: CatalogueModel }) {
  // The progress block appears only while view is truthy. The void operators mark the promises of
  // start, cancel and retry as deliberately not awaited.
  const install = useModelInstall(model.repo_id);
  return (
    <div className="grid gap-2" data-model={model.repo_id}>
      <div className="flex items-center gap-3">
        <span className="min-w-0 flex-1 truncate font-medium">{model.label}</span>
        <span className="text-xs text-muted-foreground">{fmtGb(model.size_gb)}</span>
        <Button variant="outline" size="sm" disabled={model.installed} onClick={() => void install.start()}>
          {model.installed ? 'Installed' : 'Install'}
        </Button>
      </div>
      {install.view && (
        <InstallProgress
          view={install.view}
          busy={install.busy}
          onCancel={() => void install.cancel()}
          onRetry={() => void install.retry()}
          onDismiss={install.dismiss}
        />
      )}
    </div>
  );
}

/**
 * One runtime string feeds the key, the icon and the text. "cuda:0" carries a device index while
 * the others are bare names, so both helpers are shown with each form.
 */
export function DeviceSection() {
  return (
    <Section title="Devices">
      <div className="flex flex-wrap gap-4 text-xs">
        {['cuda:0', 'rocm', 'xpu', 'mps', 'cpu', 'vulkan'].map((runtime) => (
          <span key={runtime} className="flex items-center gap-1.5">
            <ComputeVendorIcon runtime={runtime} className="size-4" />
            {formatComputeRuntime(runtime)}
          </span>
        ))}
      </div>
    </Section>
  );
}

/**
 * Each sample passes a different mix of props: a bare message, one with an action button, one with
 * a topic, one that can't be dismissed, and one whose reason, hint and diagnostic come ready in a
 * failure object.
 */
export function FailureSection() {
  return (
    <Section title="Failures">
      <PipelineFailure fallback="The clip is silent." onDismiss={nothing} />
      <PipelineFailure
        fallback="Generation failed: CUDA error: out of memory"
        action={
          <Button variant="outline" size="sm">
            Retry
          </Button>
        }
        onDismiss={nothing}
      />
      <PipelineFailure topic="GPU_OOM" fallback="torch.cuda.OutOfMemoryError" onDismiss={nothing} />
      <PipelineFailure fallback="Automatic reference transcription needs an installed speech-to-text model." />
      <PipelineFailure
        fallback=""
        failure={{
          reason: 'The line is too long for its place.',
          hint: 'Shorten it, or let it run into the pause.',
          docsUrl: 'https://example.org/fit',
          diagnostic: 'line 12: 4.2 s for 2.1 s',
        }}
      />
    </Section>
  );
}
