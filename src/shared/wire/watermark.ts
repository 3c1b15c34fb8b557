/** Whether speech can be marked as made by a machine, and whether it is. */
export interface Watermark {
  audioseal_available: boolean;
  invisible_enabled: boolean;
}
