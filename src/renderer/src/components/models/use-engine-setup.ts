import { useState } from 'react';
import { FIRST_ENGINE } from '#shared/utils/models-and-engines.ts';
import { toast } from '#page/lib/toast.ts';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { fetchModelCatalogue, modelMissing } from '#page/lib/models/catalogue.ts';
import { useModelInstall, type ModelInstall } from '#page/lib/models/use-model-install.ts';
import { untrustedText } from '#page/lib/diagnostics/untrusted-text.ts';
import { usePages } from '#page/lib/pages/use-pages.ts';
import { tellRepairAgent } from '#page/lib/repair-request.ts';
import { engineFamilyState, fetchEngines, useEngines, whyUnready } from '#page/lib/engines/engines.ts';
import { selectEngine } from '#page/lib/engines/select-engine.ts';
import { refreshReadiness, useTtsReadiness } from '#page/lib/engines/tts-readiness.ts';
import type { EngineFamilyState } from '#shared/wire/engines.ts';
import * as setupRoutes from '#shared/wire/routes/setup.ts';

const ENGINES_PAGE = '/settings/models/tts';

export type SpeechWork =
  | 'tts'
  | 'clone'
  | 'design'
  | 'batch'
  | 'dub'
  | 'longform'
  | 'audiobook'
  | 'compare'
  | 'profile-preview';

export interface EngineSetup {
  /** Nothing can speak now. */
  blocked: boolean;
  /** The backend's words for that; often empty. */
  reason: string;
  busy: boolean;
  /** The download that the setup started or joined, until it is there or cancelled. */
  install: ModelInstall | undefined;
  /** Does what is needed next so that speech works: a download, another engine, or the repair agent. */
  fix: () => Promise<void>;
}

async function ttsFamily(): Promise<EngineFamilyState> {
  const family = engineFamilyState(await fetchEngines(), 'tts');
  if (!family) throw new Error('The engine list has no text-to-speech engines.');
  return family;
}

const activeEngine = ({ active, backends }: EngineFamilyState) =>
  backends.find(({ id, available }) => id === active && available);

/** The model to download first, if one is missing: the chosen one, else the first that speech needs. */
async function missingModel(family: EngineFamilyState): Promise<string | undefined> {
  const selected = activeEngine(family) ? family.active_model : null;
  if (selected && modelMissing(await fetchModelCatalogue(), selected)) return selected;
  const { models } = await apiJson(setupRoutes.recommendations);
  return models.find(({ required, role, installed }) => required && role.toLowerCase() === 'tts' && !installed)
    ?.repo_id;
}

/** Whether an engine is ready now; selects one when the active one isn't. */
async function activateEngine(family: EngineFamilyState): Promise<boolean> {
  if (!activeEngine(family)) {
    const usable = family.backends.filter(
      ({ available, routing_status }) => available && routing_status !== 'unavailable',
    );
    const choice = usable.find(({ id }) => id === FIRST_ENGINE) ?? usable[0];
    if (!choice) return false;
    await selectEngine('tts', choice.id);
  }
  await refreshReadiness();
  return true;
}

/** What a view that speaks needs to say plainly that nothing can speak, and to mend it with one press. */
export function useEngineSetup(operation: SpeechWork = 'tts'): EngineSetup {
  const readiness = useTtsReadiness(operation === 'clone' ? 'clone' : 'tts');
  const { activeTts } = useEngines();
  const { hasPage, navigate } = usePages();
  const [fixing, setFixing] = useState(false);

  const askForRepair = (detail: string) =>
    tellRepairAgent(`ACTION_REQUEST: Restore text-to-speech readiness for operation "${operation}". ${detail}`);

  /** Without an agent the person is told instead, with the way to all engines. */
  const repairOrTell = (detail: string, error?: unknown) => {
    const reason = error === undefined ? '' : describeError(error);
    const asked = askForRepair(reason ? detail + untrustedText('Failure', reason) : detail);
    if (asked) return;
    toast.error(tr('engines.none_ready_title'), {
      description: reason,
      ...(hasPage(ENGINES_PAGE) && {
        action: { label: tr('modelSettings.change'), onClick: () => void navigate(ENGINES_PAGE) },
      }),
    });
  };

  async function activateInstalled() {
    try {
      if (!(await activateEngine(await ttsFamily())))
        repairOrTell('The model installed, but no compatible local TTS engine became available.');
    } catch (error) {
      repairOrTell('The model installed, but activation failed: ', error);
    }
  }

  const install = useModelInstall(null, {
    onReady: () => void activateInstalled(),
    onFailed: ({ problem, detail }) => {
      // Where the download shows, its failure does too, and a problem of a known kind is explained.
      if (!problem)
        askForRepair(detail ? untrustedText('Failure', detail) : 'The model installer stopped before completion.');
    },
  });

  async function fix() {
    setFixing(true);
    try {
      const family = await ttsFamily();
      const missing = await missingModel(family);
      if (missing) {
        if ((await install.start(missing)) === 'started') toast.success(tr('models.started_downloading', { count: 1 }));
      } else if (!(await activateEngine(family)))
        repairOrTell(
          'The required model is installed, but no compatible engine is ready. ' +
            'Diagnose the live engine state and complete supported app-level recovery.',
          whyUnready(family.backends.find(({ id }) => id === family.active) ?? family.backends[0]) || undefined,
        );
    } catch (error) {
      repairOrTell('Automatic model setup failed: ', error);
    } finally {
      setFixing(false);
    }
  }

  const stage = install.view?.stage;
  return {
    blocked: readiness === 'engine',
    reason: activeTts?.available === false ? whyUnready(activeTts) : '',
    busy: fixing || install.busy,
    install: stage && stage !== 'ready' && stage !== 'cancelled' ? install : undefined,
    fix,
  };
}
