/** What is known of the question whether usage may be reported. */
export interface AnalyticsConsent {
  /** This installation can report at all. */
  available: boolean;
  opted_in: boolean;
  /** The question was answered, whatever the answer. */
  prompted: boolean;
}
