/*
 * Draws one storage category with its name, folder, size and the actions that fit it, and below
 * that a fold-out list of its largest items and its parts. The parent owns the work: it passes in
 * `run` and `busy`, and clearing is only reported through `onClear`. Opening a folder is the one
 * action done here, through the desktop bridge if there is one and through the backend if not.
 */
import { FolderOpen } from 'lucide-react';
import { Disclosure } from '#page/components/disclosure.tsx';
import { Button } from '#page/components/ui/button.tsx';
import { IconTool } from '#page/components/workspace/icon-tool.tsx';
import { useTranslation, type PlainKey, type Translate } from '#page/i18n/index.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { useBackendStatus } from '#page/lib/backend/status.ts';
import { getBridge } from '#page/lib/bridge.ts';
import { fmtBytes } from '#page/lib/format/bytes.ts';
import type { OneAction } from '#page/lib/hooks/use-one-action.ts';
import { PageLink } from '#page/lib/pages/page-link.tsx';
import { usePages } from '#page/lib/pages/use-pages.ts';
import * as foreignRoutes from '#shared/wire/foreign-routes.ts';
import type { StorageCategory } from '#shared/wire/storage.ts';
import { FolderPath } from './folder-path.tsx';

/** Of categories and their parts. A backend may know more of them: these go by their own names. */
const NAMES: Record<string, PlainKey> = {
  hf_cache: 'settings.storage_cat_hf_cache',
  data: 'settings.data_directory',
  engines: 'settings.reset_scope_engines',
  temp: 'settings.storage_cat_temp',
  outputs: 'settings.storage_child_outputs',
  voices: 'nav.persona',
  dubs: 'settings.usage_dubs',
  batch: 'nav.batch_dub',
  narration: 'projects.audiobooks',
  logs: 'settings.storage_child_logs',
};
/**
 * `data` gives the translated name, while an id missing from the table, say `plugins`, is shown as
 * it is.
 */
const nameOf = (t: Translate, id: string) => (NAMES[id] ? t(NAMES[id]) : id);

/**
 * `run` and `busy` belong together: the folder button starts its action through the one and is
 * held by the other, as is the button that clears.
 */
interface CategoryRowProps {
  category: StorageCategory;
  busy: boolean;
  run: OneAction['run'];
  onClear: () => void;
}

/** One kind of data: how much there is, where, and what can be done about it. */
export function CategoryRow({ category, busy, run, onClear }: CategoryRowProps) {
  const { t } = useTranslation();
  // A path of another computer leads nowhere on this one.
  const local = !useBackendStatus().remote;
  // The defaults let a backend leave these fields out. A missing `exists` counts as true, so the
  // folder button is hidden only when the backend says outright that there is no folder.
  const { id, bytes, complete, path, exists = true, items = [], children = [] } = category;
  const name = nameOf(t, id);

  // Goes through the parent's `run`, so that a failure is dealt with where the other storage
  // actions are. Call it only with a path of this computer; the button sees to that by asking for
  // `local`, `path` and `exists`.
  const open = (folder: string) =>
    run(async () => {
      // The bridge is looked up at the time of the click. In a plain browser there is none, and
      // the backend, which runs on this same computer, is asked to show the folder.
      const files = getBridge()?.files;
      if (files) await files.revealPath(folder);
      else await apiJson(foreignRoutes.reveal, { json: { path: folder } });
    });

  // Two ids get a button of their own: `hf_cache` leads to the models page and `temp` can be
  // cleared. The folder button's slot keeps its width even when empty, so the sizes line up from
  // row to row. Items are drawn as complete, while each part brings its own `complete`.
  return (
    <div className="px-4 py-3">
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <div className="min-w-48 flex-1">
          <h3 className="font-medium">{name}</h3>
          {path && (
            <div className="text-xs text-muted-foreground">
              <FolderPath path={path} />
            </div>
          )}
        </div>
        <div className="ms-auto flex items-center gap-3">
          {id === 'hf_cache' && (
            <Button size="sm" variant="outline" render={<PageLink to="/settings/models" />}>
              {t('settings.storage_manage_models')}
            </Button>
          )}
          {id === 'temp' && (
            <Button size="sm" variant="outline" disabled={busy} onClick={onClear}>
              {t('settings.storage_clear_temp')}
            </Button>
          )}
          <Size bytes={bytes} complete={complete} />
          <span className="flex w-7 justify-end">
            {local && path && exists && (
              <IconTool
                label={`${t('settings.storage_open_folder')}: ${name}`}
                hint={t('settings.storage_open_folder')}
                disabled={busy}
                onClick={() => void open(path)}
              >
                <FolderOpen />
              </IconTool>
            )}
          </span>
        </div>
      </div>
      {items.length + children.length > 0 && (
        <Disclosure label={t(id === 'hf_cache' ? 'settings.storage_top_models' : 'common.details')} size="xs">
          <ul className="grid gap-1 pt-1 ps-5 pe-10 text-xs">
            {items.map((item) => (
              <li key={item.name} className="flex justify-between gap-4">
                <bdi className="min-w-0 truncate">{item.name}</bdi>
                <Size bytes={item.bytes} complete />
              </li>
            ))}
            {children.map((part) => (
              <li key={part.id} className="flex justify-between gap-4">
                <PartName id={part.id} />
                <Size {...part} />
              </li>
            ))}
          </ul>
        </Disclosure>
      )}
    </div>
  );
}

/**
 * The logs are the one part with a page of their own, so their name becomes a link.
 */
function PartName({ id }: { id: string }) {
  const { t } = useTranslation();
  const { hasPage } = usePages();
  // Without that page the link would lead nowhere, so the logs fall back to a plain name like the
  // other parts.
  if (id !== 'logs' || !hasPage('/settings/logs')) return <span>{nameOf(t, id)}</span>;
  return (
    <PageLink to="/settings/logs" className="rounded-sm text-primary-ink hover:underline">
      {t('settings.logs')}
    </PageLink>
  );
}

/**
 * An incomplete count still shows its bytes, with a note below that the figure is partial.
 * `complete` is required, so a caller has to say which it is.
 */
function Size({ bytes, complete }: { bytes: number; complete: boolean }) {
  const { t } = useTranslation();
  return (
    <span className="shrink-0 text-end tabular-nums">
      <bdi>{fmtBytes(bytes)}</bdi>
      {!complete && <span className="block text-xs text-muted-foreground">{t('settings.storage_partial')}</span>}
    </span>
  );
}
