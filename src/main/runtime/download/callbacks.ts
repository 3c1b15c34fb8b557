/** What the downloads of an installation tell while they run. */
export interface DownloadCallbacks {
  log: (line: string) => void;
  /** Bytes of a package that is fetched ahead; a total of 0 withdraws it. */
  transfer: (name: string, received: number, total: number) => void;
  /** The host that the index's packages come from now. */
  pypiHost: (host: string) => void;
}
