import { queryClient } from '../api/query-client.ts';
import { engineStateKeys, queryKeys } from '../api/query-keys.ts';

/** Everything that a model's installation, removal or choice can change. */
const MODEL_STATE_QUERY_KEYS = [
  queryKeys.modelInstallJobs,
  queryKeys.modelCatalogue,
  queryKeys.performanceProfile,
  ...engineStateKeys,
];

/** Reads all of it again; done once the lists that every row goes by are there. */
export async function refreshModelState(): Promise<void> {
  const [jobs, catalogue] = MODEL_STATE_QUERY_KEYS.map((queryKey) => queryClient.invalidateQueries({ queryKey }));
  await Promise.all([jobs, catalogue]);
}
