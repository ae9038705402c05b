import { HeaderedRecord, hasSoundHeader } from './headered-record';
import { snapshot } from './layout/member-group';

/** A record with an id that no class reads. It is never valid. */
export class UnknownRecord extends HeaderedRecord {
  static override readonly isAbstract = false;

  static override validateHeader(bytes: Uint8Array): boolean {
    return hasSoundHeader(bytes);
  }

  override get isValid(): boolean {
    return false;
  }

  override get className(): string {
    return 'Unknown';
  }

  override get label(): string {
    return this.className;
  }

  toObject(): object {
    return snapshot(this, UnknownRecord.template);
  }
}
