import type { DataRecord } from './data-record';
import type { HeaderedRecord } from './headered-record';
import { exportColumns } from './layout/export-columns';
import { rowsOf, type Fields, type Members, type Needs } from './layout/field';
import { snapshot, templateOf } from './layout/member-group';
import { storageSchema } from './layout/storage';
import { defineMember } from './record-members';
import type { RecordClass, StorageSchema } from './types';

type BaseClass = (abstract new (bytes: Uint8Array) => DataRecord) &
  Pick<typeof DataRecord, 'exportConfig' | 'template'>;

/** Makes a table invalid if its rows need a member that the record does not have. */
type Complete<Base, F> = Base & Members<F> extends Needs<F> ? unknown : { readonly missing: Needs<F> };

/** The static members of a class. */
type Statics<Class> = Omit<Class, 'prototype'>;

/** The result of `toObject`: some members of the header, then the members of all tables. */
type Entries<Instance> = Pick<Instance, keyof Instance & HeaderEntry> & Omit<Instance, keyof HeaderedRecord>;
type HeaderEntry = 'isValid' | 'checkSumOk' | 'headerSize' | 'id' | 'family' | 'dataSize';

type Identity = Pick<
  RecordClass,
  'className' | 'validIds' | 'idLabels' | 'version' | 'validDataSize' | 'validStructSize'
>;

/**
 * Creates a base class with the members, export columns and storage schema that a table describes. A row with the name
 * of an existing row replaces that row and keeps its position.
 */
export function withFields<Base extends BaseClass, F extends Fields>(
  Base: Base,
  fields: F & Complete<InstanceType<Base>, F>,
) {
  const template = { ...Base.template, ...templateOf(fields) };

  abstract class Layout extends (Base as unknown as abstract new (bytes: Uint8Array) => DataRecord) {
    static readonly template = template;
    static readonly exportConfig = { ...Base.exportConfig, ...exportColumns(fields) };

    toObject(): object {
      return snapshot(this, template);
    }

    override toStorageSchema(rows = 1000, chunkRows = 1000): StorageSchema {
      return {
        ...super.toStorageSchema(rows, chunkRows),
        ...storageSchema(fields, this, { record: this, rows, chunkRows }),
      };
    }
  }

  for (const [name, field] of rowsOf(fields)) {
    if (!field.isColumnOnly) defineMember(Layout, name, field);
  }

  return Layout as unknown as (abstract new (
    bytes: Uint8Array,
    isOwned?: boolean,
  ) => InstanceType<Base> & Members<F>) &
    Statics<Base>;
}

/**
 * Creates a class for the records with the given ids. `className` is the name by which the class is shown and found.
 */
export function defineRecord<Base extends BaseClass, F extends Fields>(
  Base: Base,
  identity: Identity,
  fields: F & Complete<InstanceType<Base>, F>,
) {
  type Instance = InstanceType<Base> & Members<F>;
  const Layout = withFields(Base, fields as never);
  return Object.assign(Layout, identity, { isAbstract: false }) as unknown as Statics<Base> &
    Statics<RecordClass> &
    (new (bytes: Uint8Array, isOwned?: boolean) => Instance & { toObject(): Entries<Instance> });
}
