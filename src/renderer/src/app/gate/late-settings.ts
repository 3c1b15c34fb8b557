import { latePart } from '#page/components/late-part.tsx';

/** Few people need them here, so the gate doesn't wait for them. */
export const RemoteBackendSettings = latePart(
  async () => (await import('#page/features/remote-backend/remote-backend-settings.tsx')).RemoteBackendSettings,
);

export const ExistingPythonSettings = latePart(
  async () => (await import('#page/features/python-runtime/existing-python-settings.tsx')).ExistingPythonSettings,
);
