/** A file or variant of a model with terms of its own. */
export interface LicenceVariant {
  id: string;
  label?: string;
  license_category?: string;
  observations?: { output_terms?: string; license_status?: string };
  evidence_url?: string;
}

/** What is known of a model's licence. */
export interface LicenceInfo {
  license?: string;
  license_category?: string;
  /** "cleared" once reviewed. */
  review_status?: string;
  /** The licence's word on paid use of the model, and of the audio that it makes. */
  commercial_inference?: string;
  commercial_outputs?: string;
  credit?: string;
  evidence_url?: string;
  source_url?: string;
  variants?: LicenceVariant[];
  notes?: string;
  runtime_revision?: string;
  evidence_revision?: string;
  evidence_checked_at?: string;
  registry_version?: string;
  registry_digest?: string;
  blockers?: string[];
}

/** Whether the user has accepted the terms as they are now: those with this fingerprint. */
export interface LicenceAcceptance {
  repo_id: string;
  state?: string;
  required: boolean;
  accepted: boolean;
  accepted_at?: string | null;
  fingerprint: string;
  category?: string;
  license?: string;
  last_action?: { at?: string; fingerprint?: string } | null;
  /** Since the last acceptance. */
  changed_fields?: string[];
}

export interface LicenceHistoryEntry {
  /** "withdrawn"; anything else is an acceptance. */
  action: string;
  at?: string;
  fingerprint?: string;
  app_version?: string;
}

export interface ModelLicenceDetails {
  info?: LicenceInfo;
  acceptance?: LicenceAcceptance;
  history?: LicenceHistoryEntry[];
}

export interface ModelInstallPlan {
  enforcement?: string;
  readiness?: string;
  blockers?: string[];
  repo_id?: string;
  target?: string;
  registry_digest?: string;
  plan_id?: string;
  plan_digest?: string;
  /** Where the files come from. */
  source?: string;
  components?: PlanComponent[];
  documents?: PlanDocument[];
  acknowledgement?: { text?: string; prompt_id?: string; prompt_version?: string };
}

export interface PlanComponent {
  id: string;
  credit?: string;
  license?: string;
  revision?: string;
  artifacts?: { path: string; sha256: string }[];
}

export interface PlanDocument {
  id: string;
  title?: string;
  sha256?: string;
  text?: string;
  source_url?: string;
  /** Its publisher wants an agreement of its own. */
  agreement_required?: boolean;
}

/** What became of a reviewed installation. */
export interface InstallVerdict {
  /** "verified" once the files are the reviewed ones. */
  status?: string;
}
