import type { FirmwareVersion, HardwareVersion } from '../../device';

export interface TreeNode {
  /** Labels are not unique: many groups have a "dataStream: ON". */
  id: string;
  label: string;
  children?: TreeNode[];
}

interface TreeSource {
  fwVersion?: Partial<FirmwareVersion> | null;
  hwVersion?: Partial<HardwareVersion> | null;
  connectionInterface: string;
  /** All settings, with a masked password. */
  config?: object;
}

const known = (value: string | number | undefined) => value ?? '- - -';

/** Creates the tree of information about an instrument on the connection page. */
export function instrumentTree({
  fwVersion,
  hwVersion,
  connectionInterface,
  config,
}: TreeSource): TreeNode[] {
  const { fwString, fwDvlVersion, fwDvlMinorVersion, fwDvlBootVersion, fwDvlFpgaVersion } = fwVersion ?? {};
  const leaves = (...labels: string[]) => labels.map((label) => ({ id: label, label }));
  const tree: TreeNode[] = [
    {
      id: 'Firmware',
      label: 'Firmware',
      children: leaves(
        `Version: ${known(fwString)}`,
        `DVL: ${known(fwDvlVersion)}_${known(fwDvlMinorVersion)}`,
        `Boot loader: ${known(fwDvlBootVersion)}`,
        `FPGA: ${known(fwDvlFpgaVersion)}`,
      ),
    },
    {
      id: 'Hardware',
      label: 'Hardware',
      children: leaves(
        `Analog: ${known(hwVersion?.boardAnalogRevision)}`,
        `Digital: ${known(hwVersion?.boardDigitalRevision)}`,
        `Interface: ${connectionInterface}`,
      ),
    },
  ];
  if (config) tree.push({ id: 'Config', label: 'Config', children: settingsNodes(config, 'Config') });
  return tree;
}

function settingsNodes(settings: object, parentId: string): TreeNode[] {
  return Object.entries(settings).flatMap(([key, value]: [string, unknown]): TreeNode[] => {
    const id = `${parentId}/${key}`;
    if (Array.isArray(value)) return [{ id, label: key, children: [{ id: `${id}/0`, label: '<ARRAY>' }] }];
    if (typeof value === 'object' && value) return [{ id, label: key, children: settingsNodes(value, id) }];
    const isShown = ['number', 'string', 'boolean'].includes(typeof value);
    return isShown ? [{ id, label: `${key}: ${value}` }] : [];
  });
}
