import { useQuery } from '@tanstack/react-query';
import { queryKeys } from '#page/lib/api/query-keys.ts';
import { getBridge } from '#page/lib/bridge.ts';

/** Which Python the backend runs on. Fails where the backend needs none. */
export const usePythonRuntimeState = () =>
  useQuery({
    queryKey: queryKeys.pythonRuntime,
    queryFn: () => getBridge()!.backend.getPythonRuntime(),
    enabled: getBridge() !== null,
    retry: false,
  });
