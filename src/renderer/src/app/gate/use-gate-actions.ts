import { useState } from 'react';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { reportScrubber } from '#page/lib/report/public-text.ts';
import type { BackendStatus } from '#shared/wire/backend.ts';
import { isUnderWay } from './gate-heading.ts';

type Backend = NonNullable<ReturnType<typeof getBridge>>['backend'];

/**
 * What the gate's buttons do. How it ends is told by the backend's next status, so a failed call only gives the buttons
 * back. `returning`: the studio has been open.
 */
export function useGateActions(status: BackendStatus, returning: boolean) {
  const [asked, setAsked] = useState<BackendStatus | null>(null);
  const [choosing, setChoosing] = useState(false);
  /** Why the host won't take a folder. */
  const [folderRefused, setFolderRefused] = useState<string | null>(null);
  const [cpuFailed, setCpuFailed] = useState(false);
  const [copied, setCopied] = useState<string | null>(null);
  const { stage, message = '', logTail } = status;
  const failure = `${stage} ${message}`;
  // Asked for, and the backend has neither taken another turn nor come to rest since.
  const restarting = asked?.stage === stage && (asked === status || isUnderWay(stage));

  async function ask(action: (backend: Backend) => Promise<unknown>): Promise<boolean> {
    const backend = getBridge()?.backend;
    if (!backend) return true;
    setAsked(status);
    setFolderRefused(null);
    try {
      await action(backend);
      return true;
    } catch {
      setAsked(null);
      return false;
    }
  }

  const setUp = async (action: (backend: Backend) => Promise<unknown>) => {
    await ask(action);
    setAsked(null);
  };

  const chooseFolder = async (then?: (backend: Backend) => Promise<unknown>) => {
    const backend = getBridge()?.backend;
    if (!backend) return;
    setChoosing(true);
    setFolderRefused(null);
    try {
      const chosen = await backend.chooseRuntimeLocation(tr('firstrun.env_dir'));
      if (chosen) await then?.(backend);
    } catch (error) {
      // The one of before stays in force.
      setFolderRefused(describeError(error));
    } finally {
      setChoosing(false);
    }
  };

  const restart = async () => {
    const asks = await ask((backend) => backend.restart());
    // A studio that was open still shows what lay in the folder before.
    if (asks && status.dataReplaced && returning) location.reload();
  };

  return {
    restarting,
    choosing,
    folderRefused,
    cpuFailed,
    copied: copied === failure,
    restart: () => void restart(),
    async restartOnCpu() {
      setCpuFailed(false);
      setCpuFailed(!(await ask((backend) => backend.restartOnCpu())));
    },
    switchToLocal: () => void ask((backend) => backend.useLocal()),
    startEmpty: () =>
      void ask(async (backend) => {
        await backend.useDefaultRuntimeLocation();
        await backend.restart();
      }),
    async leaveData() {
      const left = await ask(() => getBridge()!.maintenance.leaveDataDirectory());
      // A studio that was open still shows what lies in the folder.
      if (left && returning) location.reload();
      // It is offered as soon as it is back.
      else void queryClient.invalidateQueries({ queryKey: queryKeys.otherLibraries });
    },
    setUp: () => void setUp((backend) => backend.setupRuntime()),
    setUpCleanly: () => void setUp((backend) => backend.cleanSetupRuntime()),
    chooseSetupFolder: () => void chooseFolder(),
    useDefaultFolder: () => void setUp((backend) => backend.useDefaultRuntimeLocation()),
    chooseFolderAndRestart: () => void chooseFolder((backend) => backend.restart()),
    async copyDiagnostics() {
      try {
        const text = [message, ...logTail].filter(Boolean).join('\n');
        const clean = await reportScrubber(status);
        await navigator.clipboard.writeText(clean(text));
        setCopied(failure);
      } catch {
        // The log below can still be copied by hand.
      }
    },
  };
}

export type GateActions = ReturnType<typeof useGateActions>;
