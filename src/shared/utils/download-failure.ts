/** Carries the backend's own answer inside an error message, which reaches the page as it is. */

export const DOWNLOAD_FAILURE_MARKER = '\nOD_DOWNLOAD_FAILURE:';
export const MAX_FAILURE_BODY_CHARS = 16_384;

export interface DownloadFailure {
  status: number;
  statusText: string;
  body: string;
}

export const encodeDownloadFailure = ({ status, statusText, body }: DownloadFailure): string =>
  `Could not download the file (HTTP ${status})${DOWNLOAD_FAILURE_MARKER}${JSON.stringify({ status, statusText, body })}`;
