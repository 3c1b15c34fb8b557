/** The properties of a toolkit part, with its class list as plain text so that it can be merged. */
export type Styled<Props> = Omit<Props, 'className'> & { className?: string | undefined };
