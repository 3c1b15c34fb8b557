import { dirname, join } from 'node:path';

/**
 * A runtime lies in a folder of its own: the project with the backend's sources and their environment, and beside it
 * what must outlive a project that is made anew.
 */
const beside = (project: string, name: string) => join(dirname(project), name);

export const runtimeUvCache = (project: string): string => beside(project, '.uv-cache');
export const runtimeInterpreters = (project: string): string => beside(project, '.python');
export const runtimeTemp = (project: string): string => beside(project, '.tmp');
export const runtimeWheelPrefetchDir = (project: string): string => beside(project, '.wheel-prefetch');
/** With uv's own downloads, which stay for later repairs: uv leaves alone what it doesn't know there. */
export const runtimeTorchWheels = (project: string): string => join(runtimeUvCache(project), 'torch-wheels');

export const runtimeEnvironment = (project: string): string => join(project, '.venv');
export const runtimePython = (project: string, platform: NodeJS.Platform): string =>
  join(project, platform === 'win32' ? '.venv/Scripts/python.exe' : '.venv/bin/python');
