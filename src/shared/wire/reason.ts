/** Failures of the host that the page tells in its own language, with the values of their texts. */
export type Reason =
  | {
      kind:
        | 'agent_busy'
        | 'agent_incomplete'
        | 'agent_limit'
        | 'agent_model'
        | 'agent_sign_in'
        | 'connection_lost'
        | 'dictation_unavailable'
        | 'folder_closed'
        | 'no_dialogs'
        | 'no_x_server'
        | 'unavailable'
        | 'unusable_answer'
        | 'watch_start'
        | 'watch_upload'
        | 'wrong_tool';
    }
  | { kind: 'agent_ended'; code: string }
  | { kind: 'file_gone' | 'no_opener'; path: string }
  | { kind: 'shortcut_impossible' | 'shortcut_taken'; shortcut: string };
