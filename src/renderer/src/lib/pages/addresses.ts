import type { ModelFamily } from '#shared/wire/models.ts';

/** Every workspace, also those that are still to come. Reports name the pages by this list, but for a few. */
export const workspaceNames = [
  'personas',
  'clone',
  'design',
  'gallery',
  'dub',
  'batch',
  'transcriptions',
  'stories',
  'audiobook',
  'projects',
  'tools',
  'workflows',
  'calls',
  'integrations',
] as const;

/** The same for the pages of the settings. */
export const settingsNames = [
  'appearance',
  'general',
  'models',
  'logs',
  'media',
  'pronunciation',
  'network',
  'sharing',
  'credentials',
  'performance',
  'usage',
  'account',
  'privacy',
  'permissions',
  'storage',
  'support',
  'updates',
  'openapi',
  'diagnostics',
] as const;

export type WorkspaceAddress = '/' | `/${(typeof workspaceNames)[number]}` | `/integrations/${string}`;
export type SettingsAddress = `/settings/${(typeof settingsNames)[number]}` | `/settings/models/${ModelFamily}`;

/** Every address in the application, also of pages that are still to come: `hasPage` tells whether one stands there. */
export type PageAddress = WorkspaceAddress | '/settings' | SettingsAddress;
