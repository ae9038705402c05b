export const notConnected = () => new Error('Not connected to instrument');

export function errorText(error: unknown): string {
  return error instanceof Error ? error.message : String(error);
}
