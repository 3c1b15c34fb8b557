import type { ModelFamily } from '../models/families.ts';

type WorkspaceName =
  | 'personas'
  | 'clone'
  | 'design'
  | 'gallery'
  | 'dub'
  | 'batch'
  | 'transcriptions'
  | 'stories'
  | 'audiobook'
  | 'projects'
  | 'tools'
  | 'workflows'
  | 'calls'
  | 'integrations';

type SettingsName =
  | 'appearance'
  | 'general'
  | 'models'
  | 'logs'
  | 'media'
  | 'pronunciation'
  | 'network'
  | 'sharing'
  | 'credentials'
  | 'performance'
  | 'usage'
  | 'account'
  | 'privacy'
  | 'permissions'
  | 'storage'
  | 'support'
  | 'updates'
  | 'openapi'
  | 'diagnostics';

export type WorkspaceAddress = '/' | `/${WorkspaceName}` | `/integrations/${string}`;
export type SettingsAddress = `/settings/${SettingsName}` | `/settings/models/${ModelFamily}`;

/** Every address in the application, also of pages that are still to come: `hasPage` tells whether one stands there. */
export type PageAddress = WorkspaceAddress | '/settings' | SettingsAddress;
