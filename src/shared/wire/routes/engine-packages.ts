/*
 * Starts installations and tells how they go, once for a single engine by its `{id}` and once for
 * the runtime at a fixed path. Starting answers with a bare object, so progress has to be read
 * from the matching status route.
 */
import type { PackageInstallStatus } from '../engines.ts';
import { gives, route } from '../route.ts';

export const status = route('GET /engines/sidecar/{id}/install/status', {
  summary: 'How the installation of an engine goes',
  gives: gives<PackageInstallStatus>(),
});

export const install = route('POST /engines/sidecar/{id}/install', {
  summary: 'Install an engine',
  gives: gives<object>(),
});

export const runtimeStatus = route('GET /engines/audiocpp/runtime/install/status', {
  summary: 'Whether the shared runtime is there',
  gives: gives<PackageInstallStatus>(),
});

export const installRuntime = route('POST /engines/audiocpp/runtime/install', {
  summary: 'Install the runtime that several engines share',
  gives: gives<object>(),
});
