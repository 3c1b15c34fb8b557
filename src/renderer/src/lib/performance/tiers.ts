/** From the quickest to the best; also the positions of a slider. The labels are `performanceProfile.<tier>`. */
export const performanceTiers = ['fast', 'balanced', 'quality', 'max'] as const;
export type PerformanceTier = (typeof performanceTiers)[number];
