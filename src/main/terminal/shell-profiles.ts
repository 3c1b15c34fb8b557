/*
 * Makes new shells look for programs in `~/.local/bin`. Profiles that already contain the exact
 * lines are filtered out; the rest decide both the status and what gets written, so configuring
 * twice adds nothing.
 */
import { appendFile, mkdir, readFile, writeFile } from 'node:fs/promises';
import { basename, dirname, join } from 'node:path';
import { isReachable } from '#main/files/facts.ts';

/**
 * The colons around `$PATH` let the pattern match a whole entry, also the first or last. This text
 * also serves as the marker: if it changes, profiles with the old text count as unconfigured and
 * get a second block.
 */
const POSIX_LINES = `
# Ondrelle terminal command
case ":$PATH:" in
    *":$HOME/.local/bin:"*) ;;
    *) export PATH="$HOME/.local/bin:$PATH" ;;
esac
`;
const FISH_LINES = 'fish_add_path --path "$HOME/.local/bin"\n';
const POSIX_PROFILES = ['.profile', '.bash_profile', '.bash_login', '.bashrc', '.zshrc'];

export interface ShellHost {
  platform: NodeJS.Platform;
  home: string;
  env: NodeJS.ProcessEnv;
}

interface Profile {
  path: string;
  lines: string;
}

/** The files that tell this user's shells where programs are. */
async function profilesToConfigure({ platform, home, env }: ShellHost): Promise<Profile[]> {
  const usesZsh = platform === 'darwin' || basename(env['SHELL'] ?? '') === 'zsh';
  const profiles: Profile[] = [];
  for (const name of POSIX_PROFILES) {
    const path = join(home, name);
    // These are created if missing. The bash files are only extended, because a new
    // `.bash_profile` would keep bash from reading `.profile`.
    const wanted = name === '.profile' || (name === '.zshrc' && usesZsh);
    if (wanted || (await isReachable(path))) profiles.push({ path, lines: POSIX_LINES });
  }
  const fish = join(home, '.config/fish');
  if (await isReachable(fish)) profiles.push({ path: join(fish, 'conf.d/ondrelle.fish'), lines: FISH_LINES });
  return profiles;
}

async function unconfiguredProfiles(host: ShellHost): Promise<Profile[]> {
  const profiles = await profilesToConfigure(host);
  // A file that can't be read, or doesn't exist yet, counts as lacking the lines.
  const texts = await Promise.all(profiles.map(({ path }) => readFile(path, 'utf8').catch(() => '')));
  return profiles.filter(({ lines }, at) => !texts[at]!.includes(lines));
}

export const shellsConfigured = async (host: ShellHost): Promise<boolean> =>
  (await unconfiguredProfiles(host)).length === 0;

/** Lets new shells find the programs in the user's own folder. What is in the files already stays as it is. */
export async function configureShells(host: ShellHost): Promise<void> {
  for (const { path, lines } of await unconfiguredProfiles(host)) {
    // The fish file holds nothing but these lines, so it is written whole; the others contain the
    // user's own text and are only appended to.
    if (lines === FISH_LINES) {
      await mkdir(dirname(path), { recursive: true });
      await writeFile(path, lines);
    } else await appendFile(path, lines);
  }
}
