import { useQuery } from '@tanstack/react-query';
import { tr } from '#page/i18n/index.ts';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryClient } from '#page/lib/api/query-client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { dubSession } from '#page/lib/dubbing/dub-session.ts';
import { toast } from '#page/lib/toast.ts';
import { countsFor } from '#shared/utils/glossary-language.ts';
import type { GlossaryTerm } from '#shared/wire/dubbing.ts';
import * as glossaryRoutes from '#shared/wire/routes/glossary.ts';

export interface TermWords {
  source: string;
  target: string;
  note: string;
}

/** The terms for one language. Read anew whenever the panel opens; the button beside it only knows what was read. */
export const useGlossary = (jobId: string, code: string, enabled = true) =>
  useQuery({
    queryKey: queryKeys.glossary(jobId),
    queryFn: async ({ signal }) => (await apiJson(glossaryRoutes.list, { path: { id: jobId }, signal })) ?? [],
    select: (terms) => terms.filter((term) => countsFor(term, code)),
    enabled,
  });

type Edit = (terms: readonly GlossaryTerm[]) => GlossaryTerm[];

/** Does what was asked and shows it in the list, or tells why it could not be done. */
async function change(jobId: string, failed: 'add' | 'update' | 'delete' | 'auto', ask: () => Promise<Edit>) {
  const queryKey = queryKeys.glossary(jobId);
  try {
    const edit = await ask();
    // A list that is on its way doesn't know of it yet.
    await queryClient.cancelQueries({ queryKey });
    queryClient.setQueryData<GlossaryTerm[]>(queryKey, (terms) => terms && edit(terms));
    void queryClient.invalidateQueries({ queryKey });
    return true;
  } catch (error) {
    toast.error(tr(`glossary.${failed}_error`, { message: describeError(error) }));
    return false;
  }
}

export const addTerm = (jobId: string, code: string, words: TermWords): Promise<boolean> =>
  change(jobId, 'add', async () => {
    const added = await apiJson(glossaryRoutes.add, { path: { id: jobId }, json: { ...words, target_lang: code } });
    return (terms) => [...terms, added];
  });

export const wordsOf = ({ source, target, note }: GlossaryTerm): TermWords => ({ source, target, note: note ?? '' });

/** Takes only what was changed here: another device may have changed the rest since `opened` was read. */
export const updateTerm = (jobId: string, opened: GlossaryTerm, words: TermWords): Promise<boolean> =>
  change(jobId, 'update', async () => {
    const { id } = opened;
    const before = wordsOf(opened);
    const typed = Object.entries(words).filter(([field, word]) => word !== before[field as keyof TermWords]);
    const terms = await apiJson(glossaryRoutes.list, { path: { id: jobId } });
    const now = wordsOf(terms.find((term) => term.id === id) ?? opened);
    const json = { ...now, ...Object.fromEntries(typed) };
    const changed = await apiJson(glossaryRoutes.change, { path: { id: jobId, term: id }, json });
    return (list) => list.map((term) => (term.id === id ? changed : term));
  });

export const deleteTerm = (jobId: string, id: string): Promise<boolean> =>
  change(jobId, 'delete', async () => {
    await apiJson(glossaryRoutes.remove, { path: { id: jobId, term: id } });
    return (terms) => terms.filter((term) => term.id !== id);
  });

/** Has names and recurring terms looked for in what the film says. */
export const findTerms = (jobId: string, source: string, target: string): Promise<boolean> =>
  change(jobId, 'auto', async () => {
    const segments = dubSession.getState().segments.map((line) => ({ id: line.id, text: line.source }));
    const answer = await apiJson(glossaryRoutes.find, {
      path: { id: jobId },
      json: { source_lang: source, target_lang: target, segments },
    });
    const { terms = [], inserted: count = 0 } = answer;
    toast.success(count > 0 ? tr('glossary.auto_added', { count }) : tr('glossary.auto_empty'));
    return () => terms;
  });
