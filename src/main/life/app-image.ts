import { sep } from 'node:path';
import type { Build } from './build-facts.ts';

/**
 * The AppImage that this application runs from. Whatever is started from a terminal inside another program's AppImage
 * inherits that program's variables.
 */
export function ownAppImage({ resources }: Pick<Build, 'resources'>, env: NodeJS.ProcessEnv): string | undefined {
  const { APPIMAGE: file, APPDIR: mounted } = env;
  return file && mounted && resources?.startsWith(mounted.replace(/\/*$/, sep)) ? file : undefined;
}

/** Where the file has unpacked itself and other versions. The browser makes folders there too. */
export const unpackedVersions = (build: Pick<Build, 'resources'>, env: NodeJS.ProcessEnv): string | undefined =>
  ownAppImage(build, env) && /^(.+\/Ondrelle)\/versions\/[^/]+$/.exec(env['APPDIR']!)?.[1];
