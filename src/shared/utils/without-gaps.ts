/** What may be undefined may be missing. */
type WithoutGaps<Values> = string extends keyof Values
  ? Record<string, Exclude<Values[keyof Values], undefined>>
  : {
      [Name in keyof Values as undefined extends Values[Name] ? never : Name]: Values[Name];
    } & {
      [Name in keyof Values as undefined extends Values[Name] ? Name : never]?: Exclude<Values[Name], undefined>;
    };

/** Without the fields that are undefined: spread over a record, they would take away what it has. */
export const withoutGaps = <Values extends object>(values: Values): WithoutGaps<Values> =>
  Object.fromEntries(Object.entries(values).filter(([, value]) => value !== undefined)) as WithoutGaps<Values>;
