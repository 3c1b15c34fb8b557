import type { ReactNode } from 'react';
import type { CatalogueModel } from '#shared/wire/models.ts';

/** One engine or model in the list of its family. */
export interface FamilyListItem {
  /** "engine:", "model:", "translation:" or "dictation:", and an id. */
  key: string;
  /** Of the row's heading, for links and the settings search. */
  anchorId: string;
  name: string;
  summary?: ReactNode;
  badges?: ReactNode;
  /** Facts that stand before the actions. */
  meta?: ReactNode;
  actions?: ReactNode;
  notices?: ReactNode;
  /** What unfolds below the row. */
  body?: ReactNode;
  defaultOpen?: boolean;
  search: readonly (string | null | undefined)[];
  /** Of the models that the row holds: a match there unfolds it. */
  childSearch?: readonly (string | null | undefined)[];
  rank: { active: boolean; ready: boolean; recommended: boolean };
  /** It can't run here. */
  folded?: boolean;
  /** There is nothing to select, only to install. */
  installOnly?: boolean;
}

export const modelSearchText = ({ label, repo_id, note, role }: CatalogueModel) => [label, repo_id, note, role];
