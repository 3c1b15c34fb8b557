import { readFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { outsideAddresses } from '#shared/config/outside-addresses.ts';
import { resolveDistributionTarget, type DistributionTarget } from '#main/distribution.ts';
import { readRuntimeSources, type RuntimeSources } from './runtime-sources.ts';

/** What the build wrote beside the host's own file. */
export interface BuildFacts {
  version: string;
  /** Empty outside a checkout. */
  commit: string;
  /** An installed application, not one that runs from its sources. */
  packaged: boolean;
  /** The switches for tests work. Never so in a build that is released. */
  testable: boolean;
  distribution: DistributionTarget;
  /** From where this build installs the speech runtime; without it, it can't. */
  runtimeSources?: RuntimeSources | undefined;
}

export interface Build {
  facts: BuildFacts;
  /** Where they were read. */
  factsFile: string;
  /** Folders of the built application. */
  folders: {
    page: string;
    shell: string;
    speech: string;
    workers: string;
    desktopBridge: string;
    repairToolServer: string;
    brand: string;
  };
  /** Of an installed application: the folder that holds it, with everything that was shipped beside it. */
  resources?: string;
  bridgeScript: string;
  outside: typeof outsideAddresses;
}

/** Starts the application's own program outside its process, before the arguments that say for what. */
export const desktopBridgeCommand = ({ folders }: Build): readonly [string, string] => [
  process.execPath,
  folders.desktopBridge,
];

/** Set by `npm run dev`: where the page comes from while it is being worked on. */
export const developmentPage = ({ facts }: Build): string | undefined =>
  facts.packaged ? undefined : process.env['ONDRELLE_DEV_SERVER'];

/** Reads the build that the running entry file belongs to. */
export function readBuild(entryUrl: string): Build {
  const app = dirname(dirname(fileURLToPath(entryUrl)));
  const factsFile = join(app, 'build.json');
  const facts = JSON.parse(readFileSync(factsFile, 'utf8')) as BuildFacts;
  const given = givenAddresses(facts);
  return {
    facts: {
      ...facts,
      distribution: resolveDistributionTarget(facts.distribution),
      runtimeSources: readRuntimeSources(givenSources(facts)),
    },
    factsFile,
    folders: {
      page: join(app, 'page'),
      shell: join(app, 'shell'),
      speech: join(app, 'speech'),
      workers: join(app, 'main/workers'),
      desktopBridge: join(app, 'main/desktop-bridge.js'),
      repairToolServer: join(app, 'main/repair-mcp-server.js'),
      brand: join(app, 'main/brand'),
    },
    ...(facts.packaged && { resources: dirname(app) }),
    // The page's `outside-addresses.ts` takes what is given there.
    bridgeScript:
      (given ? `globalThis.ondrelleOutsideAddresses = ${JSON.stringify(given)};\n` : '') +
      readFileSync(join(app, 'bridge/index.js'), 'utf8'),
    outside: { ...outsideAddresses, ...given },
  };
}

/** Tests name their stand-ins at the start of a build that may be tested. */
function givenSources({ testable, runtimeSources }: BuildFacts): object | undefined {
  const file = testable && process.env['ONDRELLE_RUNTIME_SOURCES'];
  return file ? (JSON.parse(readFileSync(file, 'utf8')) as object) : runtimeSources;
}

/** Stand-ins for what the application knows outside this machine. */
function givenAddresses({ testable }: BuildFacts): object | undefined {
  const given = testable && process.env['ONDRELLE_OUTSIDE_ADDRESSES'];
  return given ? (JSON.parse(given) as object) : undefined;
}
