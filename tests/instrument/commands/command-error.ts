/** Ends a command with ERROR. GETERROR then returns the number, the text and the limits. */
export class CommandError extends Error {
  constructor(
    readonly number: number,
    message: string,
    readonly limits = '',
  ) {
    super(message);
  }
}

export const unknownCommand = (keyword: string) => new CommandError(100, `Unknown command: ${keyword}`);
export const unknownArgument = (name: string) => new CommandError(101, `Unknown argument: ${name}`);
export const missingArgument = (name: string) => new CommandError(102, `Missing argument: ${name}`);
export const invalidValue = (name: string, limits = '') =>
  new CommandError(103, `Invalid value for argument: ${name}`, limits);
export const wrongMode = (keyword: string) => new CommandError(110, `${keyword} is not allowed in this mode`);
