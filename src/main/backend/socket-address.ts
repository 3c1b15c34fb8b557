import type { BackendSocketPath } from '#shared/wire/backend.ts';

export const BACKEND_SOCKET_PATHS = ['/ws/transcribe', '/ws/events', '/ws/tts'] as const satisfies BackendSocketPath[];

/** A path of the backend; a base address with a path of its own keeps it. */
export const backendPath = (baseUrl: string, path: string) => new URL(path.replace(/^\/+/, ''), `${baseUrl}/`);

/** http becomes ws, https becomes wss. */
export const asSocketUrl = (url: string) => url.replace(/^http/, 'ws');
