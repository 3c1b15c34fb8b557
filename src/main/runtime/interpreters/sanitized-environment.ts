const DROPPED = /^(?:PYTHONPATH|PYTHONHOME|PYTHONSTARTUP|PYTHONINSPECT|PIP_.*)$/i;

/** For an interpreter that isn't ours: nothing from outside changes what it loads, or from where pip installs. */
export const sanitizedPythonEnvironment = (
  env: NodeJS.ProcessEnv,
  platform: NodeJS.Platform,
  more: Readonly<Record<string, string>> = {},
): NodeJS.ProcessEnv => ({
  ...Object.fromEntries(Object.entries({ ...env, ...more }).filter(([name]) => !DROPPED.test(name))),
  PYTHONDONTWRITEBYTECODE: '1',
  PYTHONNOUSERSITE: '1',
  PIP_CONFIG_FILE: platform === 'win32' ? 'NUL' : '/dev/null',
});
