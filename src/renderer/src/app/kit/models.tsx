/*
 * Shows model rows in their different states from fixed data, with an operations object that does
 * no work. One record, `samples`, feeds everything: `models` and `jobs` are derived from it when
 * the module loads, and `residentFor` looks into it again for each question. The repository id is
 * the key that joins a row to its job and its place in memory. Beside the rows, a button announces
 * a made-up licence refusal while the licence gate is mounted on the same page.
 */
import { Button } from '#page/components/ui/button.tsx';
import { ModelLine } from '#page/features/models/rows/model-line.tsx';
import type { ModelOps } from '#page/features/models/rows/model-ops.ts';
import { SelectButton } from '#page/features/models/rows/select-button.tsx';
import { EngineLicense } from '#page/features/models/terms/engine-license.tsx';
import { ModelLicenceGate } from '#page/features/models/terms/model-licence-gate.tsx';
import { announceModelLicenceRequired } from '#page/lib/models/model-licence.ts';
import { POCKET_ENGINE, SUPERTONIC_ENGINE } from '#shared/utils/models-and-engines.ts';
import { GIB } from '#shared/utils/sizes.ts';
import type { CatalogueModel } from '#shared/wire/models.ts';
import { Row, Section } from './section.tsx';
import type { ModelInstallJob } from '#page/lib/models/install-view.ts';

/**
 * Shared by three samples, so an edit here changes each of those rows.
 */
const commercial = { license: 'Apache 2.0', license_category: 'commercial', review_status: 'cleared' };
const conditional = { license: 'Community licence', license_category: 'conditions' };
/**
 * Used twice, as the acceptance record of 'marlow/studio' and as the first model in `refusal`. Its
 * `repo_id` must stay equal to that sample's key for both to speak of the same model.
 */
const terms = { repo_id: 'marlow/studio', required: true, accepted: false, fingerprint: 'sha256:4f0c1a9e2b' };

/**
 * The id comes from the record's key and the role is the same for each row, so a sample leaves
 * both out. `job` and `loaded` are additions for this page, read by `jobs` and `residentFor`.
 */
type Sample = Omit<CatalogueModel, 'repo_id' | 'role'> & { job?: Omit<ModelInstallJob, 'repo_id'>; loaded?: boolean };

/**
 * Order counts, because the first entry is drawn as the active model. Progress figures are given
 * in bytes: 1.3 of 3.1 `GIB` is a download about 42 percent done.
 */
const samples: Record<string, Sample> = {
  'ondrelle/first': {
    label: 'In memory',
    size_gb: 4.2,
    installed: true,
    license_info: commercial,
    loaded: true,
    curated: true,
  },
  'marlow/studio': {
    label: 'Terms not accepted',
    size_gb: 2.8,
    installed: true,
    license_info: conditional,
    license_acceptance: terms,
  },
  'tern/running': {
    label: 'Downloading',
    size_gb: 3.1,
    license_info: commercial,
    job: { state: 'downloading', bytes_done: 1.3 * GIB, total_bytes: 3.1 * GIB, rate: 24e6, eta_seconds: 100 },
  },
  'wren/compact': { label: 'To be downloaded', size_gb: 0.33, license_info: commercial },
  'wren/half': { label: 'Broken off', size_gb: 1.2, size_on_disk_bytes: 0.4 * GIB, incomplete: true },
  'juniper/large': {
    label: 'Not for this computer',
    size_gb: 26,
    supported: false,
    license_info: { license: 'CC BY-NC', license_category: 'noncommercial' },
  },
  'wren/failed': {
    label: 'Failed: no space',
    size_gb: 1.2,
    job: { state: 'failed', error: 'OSError: No space left on device', docs_topic: 'DISK_SPACE_LOW' },
  },
  'marlow/guarded': {
    label: 'Failed: no access',
    size_gb: 0.6,
    gated: true,
    access_url: 'https://example.org/marlow',
    job: { state: 'failed', error: 'Access to this model is restricted', docs_topic: 'HF_AUTH_FAILED' },
  },
};

/**
 * Turns each key into `repo_id` and adds the rest of the sample. The spread also carries `job` and
 * `loaded` along into the model object.
 */
const models = Object.entries(samples).map(([repo_id, sample]): CatalogueModel => ({
  repo_id,
  role: 'tts',
  ...sample,
}));
/**
 * A sample without a job gives an empty array, which `flatMap` drops. The eight samples therefore
 * yield three jobs: one downloading and two failed.
 */
const jobs = Object.entries(samples).flatMap(([repo_id, { job }]) => (job ? [{ repo_id, ...job }] : []));

/**
 * Reports success at once and changes nothing, so a row looks the same after its action.
 */
const done = () => Promise.resolve(true);
const nothing = () => Promise.resolve();
const ops: ModelOps = {
  jobs,
  pending: null,
  failed: false,
  run: done,
  refresh: nothing,
  install: done,
  cancel: done,
  // With this fixed answer and an empty `dismiss`, the failed rows stay as they are.
  isDismissed: () => false,
  dismiss: () => {},
  checkingAccess: null,
  accessStatus: {},
  checkAccess: nothing,
  // Finds the sample again by id and describes a loaded model only if `loaded` is set, which is
  // true of 'ondrelle/first'. An unknown id gives undefined as well.
  residentFor: ({ repo_id }) =>
    samples[repo_id]?.loaded
      ? { id: 'tts', name: 'first', device: 'cuda:0', vram_mb: 812.6, unloadable: true }
      : undefined,
  unload: nothing,
  requestDelete: () => {},
  requestReinstall: () => {},
  confirmDialog: null,
};

const refusal = { code: 'model_licence_required', models: [terms, { repo_id: 'wren/compact', fingerprint: 'x' }] };

/** A row of each kind. Nothing is downloaded or deleted from here. */
export function ModelSection() {
  // The select button appears on the two installed samples. For the rest `installed` is undefined,
  // and React draws nothing for it.
  return (
    <Section title="Models">
      <Row>
        <Button variant="outline" onClick={() => announceModelLicenceRequired(refusal)}>
          Refuse work for its terms
        </Button>
        <EngineLicense id={SUPERTONIC_ENGINE} name="Supertonic" />
        <EngineLicense id={POCKET_ENGINE} name="Pocket" />
      </Row>
      <ModelLicenceGate />
      <div className="divide-y rounded-lg border bg-card px-4">
        {models.map((model, index) => (
          <ModelLine
            key={model.repo_id}
            model={model}
            ops={ops}
            active={index === 0}
            select={model.installed && <SelectButton active={index === 0} onSelect={() => {}} />}
          />
        ))}
      </div>
    </Section>
  );
}
