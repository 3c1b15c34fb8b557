/** A package that will be downloaded, with its size as far as that is known before. */
export interface DueDownload {
  name: string;
  bytes: number;
}

/** What the downloads of an installation tell while they run. */
export interface DownloadCallbacks {
  log: (line: string) => void;
  /** A step begins: what it downloads, as far as that is known by now, and what comes in the steps after it. */
  step: (due: readonly DueDownload[], later: readonly DueDownload[]) => void;
  /** More that the running step downloads. */
  due: (packages: readonly DueDownload[]) => void;
  /** Bytes of a package that is fetched ahead; a total of 0 leaves it to uv again. */
  transfer: (name: string, received: number, total: number) => void;
  /** The host that the index's packages come from now. */
  pypiHost: (host: string) => void;
}
