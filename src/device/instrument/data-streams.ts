/** Whether the setting has the records sent where the application is connected, which may then be seen there. */
export const arrivesOnCommandPort = (dataStream: unknown): boolean =>
  dataStream === 'ON' || dataStream === 'CMD';
