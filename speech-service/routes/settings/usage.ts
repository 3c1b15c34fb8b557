/*
 * Reads and changes the consent to usage reports, and passes events on to be reported. The answer
 * to a change is described only after the preference has been changed.
 */
import * as routes from '#shared/wire/routes/usage-reports.ts';
import { serve } from '../../http/serve.ts';
import { describeUsageReports, reportUsage } from '../../outside/usage-reports.ts';

export const usageSettings = serve(routes, {
  consent: ({ service }) => describeUsageReports(service),

  answer: async ({ service }, { enabled }) => {
    await service.preferences.change({ usage_reports: enabled });
    return describeUsageReports(service);
  },

  report: ({ service }, event) => {
    reportUsage(service, event);
    return {};
  },
});
