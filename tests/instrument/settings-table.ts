// Every settings group of the instrument, which has the commands SET, GET and GET...LIM: its parameters in
// the order of the reply, their accepted values, and the first firmware that supports them.

export type Value = string | number;

/** Categories that SAVE, RESTORE and SETDEFAULT can name. */
export type Category = 'CONFIG' | 'COMM' | 'MISSION' | 'MAGCAL';

/**
 * The type of `initial` and the presence of `values` and `range` decide how a new value is
 * checked. A string parameter without `values` takes any text, while a numeric one needs `values`
 * or `range`, since without both every number would be refused.
 */
export interface Parameter {
  /**
   * Compared exactly, including case, with the name in a command. It has to be unique within its
   * group, because the stored values are keyed by it.
   */
  argument: string;
  /**
   * The factory value. Its type also sets the parsing: with a number here, the text of a command
   * is converted to a number before it is compared.
   */
  initial: Value;
  /** The accepted values or, if there is a `range`, additional values outside the range. */
  values?: readonly Value[];
  /**
   * Both ends are included, so [100, 100] accepts just 100.
   */
  range?: readonly [number, number];
  /** First firmware that has the parameter. */
  since?: string;
  /** Before this firmware only the initial value is accepted. */
  fixedBefore?: string;
  /** First firmware that accepts a value, for values that were added later. */
  valuesSince?: Readonly<Record<string, string>>;
}

/**
 * A group exists from `since` up to, but not including, `until`. BTHW, for example, is there in
 * 4.2.2 and gone in 5.0.0.
 */
export interface SettingsGroup {
  /**
   * The part of a command after SET or GET, as BT in SETBT. It must not end in LIM, because GET
   * commands with that ending are read as a request for the limits of the group named before it.
   */
  keyword: string;
  /**
   * SAVE, RESTORE and SETDEFAULT act on whole groups, so all parameters of a group share this
   * category.
   */
  category: Category;
  /**
   * A GET without arguments replies in this order, and a SET without arguments reports the first
   * entry as missing. At least one parameter must therefore remain for each firmware that has the
   * group.
   */
  parameters: readonly Parameter[];
  since?: string;
  /** First firmware that no longer has the group. */
  until?: string;
}

/**
 * Extra fields for the helpers below. They are spread last, so a field given here replaces the one
 * that the helper has set.
 */
type More = Partial<Parameter>;

/**
 * Builds a numeric parameter with inclusive limits. Single values outside the limits can be added
 * through `more.values`.
 */
const range = (
  argument: string,
  initial: number,
  limits: readonly [from: number, to: number],
  more?: More,
): Parameter => ({
  argument,
  initial,
  range: limits,
  ...more,
});
/**
 * Builds a parameter that accepts just the listed values. They are compared without conversion, so
 * numeric choices must be listed as numbers: the text "1" becomes 1 and matches [0, 1]. The
 * initial value should be in the list too, or a command could not set it again.
 */
const choice = (argument: string, initial: Value, values: readonly Value[], more?: More): Parameter => ({
  argument,
  initial,
  values,
  ...more,
});
/**
 * Builds a free-text parameter. Having neither values nor a range, it accepts any text, even an
 * empty one, and its limits are reported as "()".
 */
const text = (argument: string, initial: string): Parameter => ({ argument, initial });

/** Where a group's records are sent: nowhere, to every port, only to the command port, or only to the data port. */
const dataStream = (initial = 'ON') =>
  choice('DS', initial, ['OFF', 'ON', 'CMD', 'DATA'], { valuesSince: { CMD: '4.1.1', DATA: '4.1.1' } });
/**
 * The default id comes first and is accepted along with the others: dataFormat(180, 156) starts
 * with 180, also takes 156, and reports "(180;156)".
 */
const dataFormat = (id: number, ...others: number[]) => choice('DF', id, [id, ...others]);
/**
 * Accepts -20 to 0 and, apart from that, exactly -100, so -50 is refused. Passing `values` in
 * `more` would replace the -100 instead of adding to it.
 */
const powerLevel = (more?: More) => range('PL', 0, [-20, 0], { values: [-100], ...more });
/**
 * 9999 lies outside the limits and stands for a position that is not set: the instrument has no
 * origin from the settings while LAT or LONG is 9999. With a limit of 90, the values -90, 90 and
 * 9999 pass, but 91 doesn't.
 */
const position = (argument: string, limit: number) =>
  range(argument, 9999, [-limit, limit], { values: [9999] });
/**
 * 0 and 2 to 20, without 1: the indexes 0 to 18 are each raised by 2. As a list and not a range,
 * it makes the limits reply name every value.
 */
const intervals = [0, ...Array.from({ length: 19 }, (_, index) => index + 2)];

/**
 * The order of the groups is also their order in configuration listings. BT and MISSION must exist
 * in every firmware, because a change of the bottom-track mode writes to both without checking.
 * The matrix entries of MAGCAL start as an identity matrix: M22 has equal digits and gets 1, M12
 * gets 0.
 */
export const SETTINGS: readonly SettingsGroup[] = [
  { keyword: 'ALTI', category: 'CONFIG', parameters: [powerLevel(), dataStream(), dataFormat(170)] },
  {
    keyword: 'AHRS',
    category: 'CONFIG',
    parameters: [
      range('FREQ', 10, [1, 100]),
      choice('MODE', 0, [0, 1, 2]),
      dataStream(),
      dataFormat(210),
      choice('TYPE', 'NORMAL', ['NORMAL', 'DR']),
    ],
  },
  { keyword: 'FIELDCAL', category: 'CONFIG', parameters: [choice('MODE', 2, [1, 2])] },
  {
    keyword: 'TRIG',
    category: 'CONFIG',
    parameters: [
      choice('SRC', 'INTERNAL', ['INTERNAL', 'EXTRISE', 'EXTFALL', 'EXTEDGES', 'COMMAND']),
      range('FREQ', 2, [1, 8]),
      choice('ALTI', 4, intervals),
      choice('CP', 4, intervals),
    ],
  },
  {
    keyword: 'BT',
    category: 'CONFIG',
    parameters: [
      choice('MODE', 'AUTO', ['FAST_ACQ', 'CRAWLER', 'AUTO', 'NORMAL'], { valuesSince: { NORMAL: '5.0.0' } }),
      range('VR', 5, [0.01, 11], { fixedBefore: '5.0.0' }),
      choice('WT', 'ON', ['ON', 'OFF']),
      powerLevel(),
      choice('PLMODE', 'MAX', ['MAX', 'USER']),
      dataStream(),
      dataFormat(180, 156),
      choice('BW', 'BROAD', ['BROAD', 'NARROW'], { since: '5.0.0' }),
      range('WTFOMTH', 0.1, [0.01, 5], { since: '5.0.0' }),
    ],
  },
  {
    keyword: 'BTHW',
    category: 'CONFIG',
    since: '4.2.2',
    until: '5.0.0',
    parameters: [choice('EN', 0, [0, 1]), choice('BW', 25, [6.25, 25])],
  },
  {
    keyword: 'WT',
    category: 'CONFIG',
    parameters: [
      choice('MODE', 'FIXED', ['FIXED', 'ESTCUR'], { valuesSince: { ESTCUR: '3.2.2-93' } }),
      range('CURX', 0, [-10, 10]),
      range('CURY', 0, [-10, 10]),
      range('CURZ', 0, [-10, 10]),
    ],
  },
  {
    keyword: 'FASTPRESSURE',
    category: 'CONFIG',
    since: '4.0.2-118',
    parameters: [choice('EN', 1, [0, 1]), choice('SR', 10, [10, 15, 30]), dataStream(), dataFormat(150)],
  },
  {
    keyword: 'SPECTRUM',
    category: 'CONFIG',
    since: '5.0.0',
    parameters: [choice('BW', 'BROAD', ['BROAD', 'NARROW'])],
  },
  {
    keyword: 'IMU',
    category: 'CONFIG',
    parameters: [range('FREQ', 100, [100, 100]), dataStream(), dataFormat(130)],
  },
  {
    keyword: 'MAG',
    category: 'CONFIG',
    parameters: [
      range('FREQ', 75, [75, 75]),
      choice('METHOD', 'AUTO', ['AUTO', 'OFF', 'WMM']),
      dataStream(),
      dataFormat(135),
    ],
  },
  { keyword: 'MAGEXTRA', category: 'CONFIG', parameters: [choice('CS', 'VEHICLE', ['VEHICLE', 'MAG'])] },
  {
    keyword: 'MAGCAL',
    category: 'MAGCAL',
    parameters: [
      ...['HX', 'HY', 'HZ'].map((argument) => range(argument, 0, [-1, 1])),
      ...['M11', 'M12', 'M13', 'M21', 'M22', 'M23', 'M31', 'M32', 'M33'].map((argument) =>
        range(argument, argument[1] === argument[2] ? 1 : 0, [-2, 2]),
      ),
    ],
  },
  {
    keyword: 'INST',
    category: 'CONFIG',
    parameters: [
      choice('TYPE', 'NAV', ['SENSORS', 'NAV']),
      range('ROTXY', 0, [-180, 180]),
      range('ROTYZ', 0, [-180, 180]),
      range('ROTXZ', 0, [-180, 180]),
      choice('LED', 'ON', ['ON', 'OFF']),
    ],
  },
  {
    keyword: 'MISSION',
    category: 'MISSION',
    parameters: [
      range('POFF', 9.5, [0, 11]),
      position('LONG', 180),
      position('LAT', 90),
      range('DECL', 0, [-90, 90]),
      range('RANGE', 50, [2, 50]),
      range('BD', 0.1, [0.1, 5]),
      range('SV', 0, [0, 1700]),
      range('SA', 35, [0, 50]),
    ],
  },
  {
    keyword: 'GNSS',
    category: 'CONFIG',
    since: '5.0.0',
    parameters: [
      range('LX', 0, [-20, 20]),
      range('LY', 0, [-20, 20]),
      range('LZ', 0, [-20, 20]),
      range('ROTXY', 0, [-180, 180]),
    ],
  },
  {
    keyword: 'USBL',
    category: 'CONFIG',
    since: '5.0.0',
    parameters: [
      range('LX', 0, [-20, 20]),
      range('LY', 0, [-20, 20]),
      range('LZ', 0, [-20, 20]),
      position('LONG', 180),
      position('LAT', 90),
    ],
  },
  {
    keyword: 'ETH',
    category: 'COMM',
    parameters: [
      choice('IPMETHOD', 'DHCP', ['DHCP', 'STATIC']),
      text('IP', '192.168.1.40'),
      text('NETMASK', '255.255.255.0'),
      text('GATEWAY', '192.168.1.1'),
      text('PASSWORD', ''),
    ],
  },
  {
    keyword: 'UDP',
    category: 'COMM',
    parameters: [text('IP', '192.168.1.20'), range('PORT', 9004, [1, 65535]), choice('EN', 0, [0, 1])],
  },
  {
    keyword: 'CURPROF',
    category: 'CONFIG',
    parameters: [
      range('RANGE', 20, [1, 30]),
      range('CS', 1, [0.2, 2]),
      range('BD', 0.5, [0.1, 10]),
      choice('COORD', 'VEHICLE', ['BEAM', 'VEHICLE']),
      dataStream(),
      dataFormat(192),
      powerLevel({ since: '5.0.0' }),
    ],
  },
  {
    keyword: 'ADCP',
    category: 'CONFIG',
    since: '4.2.2',
    parameters: [
      choice('COORD', 'ENU', ['BEAM', 'VEHICLE', 'ENU', 'NED']),
      choice('MODE', 1, [0, 1]),
      choice('MAPBINS', 1, [0, 1]),
      dataStream(),
      dataFormat(193),
    ],
  },
  {
    keyword: 'NAV',
    category: 'CONFIG',
    since: '2.1.0',
    parameters: [
      range('FREQ', 10, [1, 100]),
      dataStream(),
      dataFormat(220),
      choice('USEWT', 'ON', ['OFF', 'ON']),
    ],
  },
];
