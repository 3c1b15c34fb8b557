/** The application's own updates. */

export interface UpdateState {
  status: 'idle' | 'checking' | 'available' | 'downloading' | 'downloaded' | 'error' | 'unsupported';
  errorKind?: 'check' | 'download' | 'verify' | 'install' | 'not-applied' | 'taken-back';
  error?: string;
  currentVersion: string;
  availableVersion?: string;
  notes?: string | null;
  /** In percent. */
  progress: number;
  transferredBytes?: number;
  totalBytes?: number;
  bytesPerSecond?: number;
  etaSeconds?: number;
  lastCheckedAt?: number;
  channel?: 'stable' | 'beta';
  autoDownload?: boolean;
  installOnQuit?: boolean;
  dismissedVersion?: string;
  /** Another version lies in the place of the running one already: only a restart is missing. */
  replaced?: boolean;
  /** Lists the versions for people; known to every copy that knows where its releases are. */
  releasesPage?: string;
  unsupportedReason?: 'development' | 'store' | 'package-manager' | 'read-only-folder' | 'no-update-config';
}

export interface DesktopRelease {
  version: string;
  name: string;
  date: string;
  prerelease: boolean;
  notes: string;
}
