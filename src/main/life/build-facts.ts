import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { resolveDistributionTarget, type DistributionTarget } from '#main/distribution.ts';

/** What the build wrote beside the host's own file. */
export interface BuildFacts {
  version: string;
  /** Empty outside a checkout. */
  commit: string;
  packaged: boolean;
  distribution: DistributionTarget;
}

export interface Build {
  facts: BuildFacts;
  /** Folders of the built application. */
  folders: { page: string; shell: string; speech: string; workers: string };
  bridgeScript: string;
}

/** Set by `npm run dev`: where the page comes from while it is being worked on. */
export const developmentPage = ({ facts }: Build): string | undefined =>
  facts.packaged ? undefined : process.env['ONDRELLE_DEV_SERVER'];

/** Reads the build that the running entry file belongs to. */
export function readBuild(entryUrl: string): Build {
  const dist = dirname(dirname(fileURLToPath(entryUrl)));
  const facts = JSON.parse(readFileSync(join(dist, 'build.json'), 'utf8')) as BuildFacts;
  return {
    facts: { ...facts, distribution: resolveDistributionTarget(facts.distribution) },
    folders: {
      page: join(dist, 'page'),
      shell: join(dist, 'shell'),
      speech: join(dist, 'speech'),
      workers: join(dist, 'main/workers'),
    },
    bridgeScript: readFileSync(join(dist, 'bridge/index.js'), 'utf8'),
  };
}
