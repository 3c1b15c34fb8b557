import { useQuery } from '@tanstack/react-query';
import type { PreflightCheck, PreflightReport } from '#shared/wire/machine.ts';
import * as setupRoutes from '#shared/wire/routes/setup.ts';
import { apiJson } from '../api/client.ts';
import { queryKeys } from '../api/query-keys.ts';
import { notJson, usableEntries } from '../api/usable-answer.ts';

/** Whether models can't be downloaded now. */
export const isOffline = (report: PreflightReport | undefined): boolean =>
  report?.checks.some(({ id, status }) => id === 'network' && status !== 'pass') === true;

/** Whether the backend's machine is fit. With `enabled` it is checked at once, else when `refetch` is called. */
export const usePreflight = ({ enabled = false } = {}) =>
  useQuery({
    queryKey: queryKeys.setupPreflight,
    async queryFn({ signal }): Promise<PreflightReport> {
      const report = await apiJson(setupRoutes.preflight, { signal }).catch(notJson);
      return { ...report, checks: usableEntries<PreflightCheck>(report?.checks, 'id', 'status', 'label') };
    },
    enabled,
    retry: false,
  });
