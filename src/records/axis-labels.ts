type LabelsBySystem = Readonly<Record<string, readonly string[]>>;

const talvaneProfile: LabelsBySystem = {
  Vehicle: ['VehicleX', 'VehicleY', 'VehicleZ'],
  Beam: ['Beam1', 'Beam2', 'Beam3'],
  ENU: ['East', 'North', 'Up'],
  NED: ['North', 'East', 'Down'],
};

const fourBeams: LabelsBySystem = {
  ENU: ['East', 'North', 'Up', 'Up2'],
  XYZ: ['X', 'Y', 'Z', 'Z2'],
  BEAM: ['Beam1', 'Beam2', 'Beam3', 'Beam4'],
};

const unknown = ['Unknown1', 'Unknown2', 'Unknown3', 'Unknown4'];

/** The names of a velocity block's rows. Without a count: the names of all rows that this type of record can have. */
export function coordinateAxisLabels(id: number, coordinateSystem: string, count?: number): string[] {
  switch (id) {
    case 192:
    case 193:
      return (talvaneProfile[coordinateSystem] ?? unknown.slice(0, 3)).slice(0, count);
    case 21:
    case 22:
    case 38:
    case 85:
    case 86:
    case 200:
      return (fourBeams[coordinateSystem] ?? unknown).slice(0, count);
    case 24:
    case 26:
    case 30:
    case 31:
      return ['CentralBeam'];
    default:
      return unknown.slice(0, count);
  }
}
