/** The command that starts the application from a terminal. */
export interface TerminalCommandStatus {
  /** This installation can provide it. */
  supported: boolean;
  /** The command's file is the application's own link. */
  linked: boolean;
  /** New terminals will find its folder. */
  onPath: boolean;
  /** Its full path. */
  command: string;
}
