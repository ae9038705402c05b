import type {
  AllowedValue,
  CommandDefinition,
  OstrimaType,
  ParameterLimit,
  ParameterLimits,
  ParameterType,
} from '../types';

export interface ParameterEntry {
  /** The instrument's keyword. */
  argument: string;
  apiType: ParameterType;
  ostrimaType?: OstrimaType;
  validValues?: readonly AllowedValue[];
}

/** Parameter `apiName` -> its entry, in the order of the table. */
export type ParameterMap = ReadonlyMap<string, ParameterEntry>;

export function buildParameterMap({ parameters }: CommandDefinition): {
  protocolLimits: ParameterLimits;
  parameterMap: ParameterMap;
  requireList: string[];
} {
  const protocolLimits: Record<string, { limit: ParameterLimit }> = {};
  const parameterMap = new Map<string, ParameterEntry>();
  for (const { apiName, argument, type, ostrimaType, values, limit } of parameters) {
    parameterMap.set(apiName, { argument, apiType: type, ostrimaType, validValues: values });
    if (limit) protocolLimits[apiName] = { limit };
  }
  const requireList = parameters.filter(({ required }) => required).map(({ apiName }) => apiName);
  return { protocolLimits, parameterMap, requireList };
}
