/** Whether a sensor with this data-stream setting sends its records to the command port. */
export const arrivesOnCommandPort = (dataStream: unknown): boolean =>
  dataStream === 'ON' || dataStream === 'CMD';
