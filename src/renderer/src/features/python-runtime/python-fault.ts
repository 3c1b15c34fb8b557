import { tr, type TextKey } from '#page/i18n/index.ts';

const FAULTS: Readonly<Record<string, TextKey>> = {
  interpreter_not_found: 'reason.file_missing',
  interpreter_not_file: 'reason.python_dead',
  interpreter_not_readable: 'reason.file_forbidden',
  version_unavailable: 'reason.python_silent',
  python_version_unsupported: 'reason.python_old',
  probe_failed: 'reason.python_dead',
};

interface Examined {
  pythonPath?: string;
  /** The host's code for what is wrong, or what the program itself has said. */
  detail?: string;
}

/** Why the backend can't run with a Python. */
export function pythonFault({ pythonPath = '', detail = '' }: Examined): string {
  const module = /^missing_or_failed:(.+)/.exec(detail)?.[1];
  const key = module ? 'reason.python_part' : FAULTS[detail];
  const told = key ? tr(key, { defaultValue: detail, path: pythonPath, module: module ?? '' }) : detail;
  return tr('settings.python_runtime_invalid', { detail: told });
}
