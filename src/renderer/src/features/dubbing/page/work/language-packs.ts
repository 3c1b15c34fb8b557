import { keepPreviousData, useMutation, useQuery } from '@tanstack/react-query';
import { describeError } from '#page/lib/api/api-error.ts';
import { apiJson } from '#page/lib/api/client.ts';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { useDub } from '#page/lib/dubbing/dub-session.ts';
import type { DubTarget } from '#page/lib/dubbing/session-fields.ts';
import { dubSourceLanguage } from '#page/lib/dubbing/languages.ts';
import { toast } from '#page/lib/toast.ts';
import type { LanguagePair } from '#shared/wire/dubbing.ts';
import * as translatorRoutes from '#shared/wire/routes/translators.ts';

/** The one translation engine that downloads each pair of languages by itself. */
const PACKED_ENGINE = 'argos';
const STALE_MS = 30_000;

export interface LanguagePacks {
  error: string | null;
  missing: LanguagePair[];
  installing: boolean;
  retry: () => void;
  install: () => void;
  /** Nothing can be translated before they are there. */
  blocked: boolean;
}

/** Whether the engine has all that it needs for these languages. */
export function useLanguagePacks(engine: string | undefined, targets: readonly DubTarget[]): LanguagePacks {
  const jobId = useDub((session) => session.jobId);
  const hasLines = useDub(({ segments }) => segments.length > 0);
  const source = useDub(({ sourceLanguage, sourceLang }) => dubSourceLanguage(sourceLanguage, sourceLang));
  // In an order of their own: which of them shows makes no difference.
  const codes = targets.map(({ code }) => code).toSorted();
  const needed = engine === PACKED_ENGINE && jobId !== null && hasLines && codes.length > 0;
  const json = { source_lang: source, target_langs: codes, job_id: jobId ?? undefined };

  const status = useQuery({
    queryKey: queryKeys.languagePacks(source, jobId, codes),
    queryFn: ({ signal }) => apiJson(translatorRoutes.packs, { json, signal }),
    staleTime: STALE_MS,
    // Nothing is locked while it is asked for other languages.
    placeholderData: keepPreviousData,
    enabled: needed,
  });
  const install = useMutation({
    mutationFn: () => apiJson(translatorRoutes.installPacks, { json }),
    onSuccess: () => status.refetch(),
    onError: (error) => void toast.error(describeError(error)),
  });
  const missing = needed ? (status.data?.pairs ?? []).filter(({ installed }) => !installed) : [];
  return {
    error: needed && status.error ? describeError(status.error) : null,
    missing,
    installing: install.isPending,
    retry: () => void status.refetch(),
    install: () => {
      if (missing.length > 0 && !install.isPending) install.mutate();
    },
    blocked: needed && (!status.isSuccess || missing.length > 0),
  };
}
