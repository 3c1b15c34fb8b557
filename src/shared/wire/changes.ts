/** What the speech backend says has changed, so that whoever shows it reads it again. */
export type BackendChange =
  | 'profiles'
  | 'generation_history'
  | 'export_history'
  | 'model_status'
  | 'projects'
  | 'dub_history'
  | 'calls'
  | 'sharing'
  | 'secrets';
