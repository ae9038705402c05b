/*
 * Joins the settings tables of the three tabs, so that a tab's name is enough to find its table.
 */
import { communicationSettings } from './forms/communication-settings';
import { configurationSettings } from './forms/configuration-settings';
import { missionSettings } from './forms/mission-settings';

export const settingsTables = {
  mission: missionSettings,
  configuration: configurationSettings,
  communication: communicationSettings,
} as const;
