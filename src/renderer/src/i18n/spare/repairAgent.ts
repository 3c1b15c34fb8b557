/**
 * Texts for having a coding agent look into a fault and mend it. `noneFound` lists the agents by
 * name, so it has to keep up with those supported, while `useAutomatically` takes the name as
 * `agent`.
 */
export default {
  captured: 'Log lines with problems: {{count}}',
  chooseDefault: 'Choose the agent that Ondrelle asks by itself when this page fails.',
  diagnose: 'Find the cause',
  noneFound: 'Install Codex, Claude Code, OpenCode or Pi to mend faults on this computer.',
  placeholder: 'What went wrong? Add the steps, the errors you see, or what should have happened.',
  prReady: 'The repair is done. Check the changes, and propose them as a pull request once the tests pass.',
  useAutomatically: 'Always use {{agent}}',
} as const;
