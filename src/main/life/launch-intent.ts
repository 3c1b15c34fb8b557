/** What a command line asks for. Anything else in it is ignored. */
export interface LaunchIntent {
  headless: boolean;
  stop: boolean;
  checkUpdates: boolean;
}

const BACKGROUND = '--ondrelle-background';
const STOP = '--ondrelle-stop';
const CHECK_UPDATES = '--ondrelle-check-updates';

export const parseLaunchIntent = (args: readonly string[]): LaunchIntent => ({
  headless: args.includes(BACKGROUND),
  stop: args.includes(STOP),
  checkUpdates: args.includes(CHECK_UPDATES),
});

/** Started without a window, for other programs. */
export const staysInBackground = ({ headless, checkUpdates }: LaunchIntent): boolean => headless && !checkUpdates;

const USER_DATA = '--user-data-dir';
const VALUE_SWITCHES = [USER_DATA, '--ozone-platform', '--force-device-scale-factor'];

/** The value of "--name=value" or "--name value". */
export function switchValue(args: readonly string[], name: string): string | undefined {
  for (const [index, arg] of args.entries()) {
    if (arg.startsWith(`${name}=`)) return arg.slice(name.length + 1) || undefined;
    const next = args[index + 1];
    if (arg === name && next !== undefined && !next.startsWith('--')) return next;
  }
  return undefined;
}

/** The switches that still hold after a relaunch; each once, in the order of the command line. */
function keptLaunchSwitches(args: readonly string[]): string[] {
  const kept = args.flatMap((arg, index) => {
    if (arg === '--no-sandbox') return [arg];
    const name = VALUE_SWITCHES.find((name) => arg === name || arg.startsWith(`${name}=`));
    const value = name && switchValue(args.slice(index, index + 2), name);
    return value ? [`${name}=${value}`] : [];
  });
  return [...new Set(kept)];
}

/** Those of them that are meant for the browser. */
export const browserSwitches = (args: readonly string[]): string[] =>
  keptLaunchSwitches(args).filter((word) => !word.startsWith(USER_DATA));

export const relaunchArguments = (intent: LaunchIntent, args: readonly string[]): string[] =>
  intent.stop
    ? []
    : [
        ...keptLaunchSwitches(args),
        ...(intent.headless ? [BACKGROUND] : []),
        ...(intent.checkUpdates ? [CHECK_UPDATES] : []),
      ];
