/** How a speech backend is. */
export interface BackendHealth {
  status: string;
  version: string;
  device: string;
  /** It has work that goes on without anybody's help, if only the backend runs. */
  unattended_work?: boolean;
}
