/*
 * Checks the rules for inspecting a task's objects: how treeOf nests and sorts them, which count
 * as progress, and what the user may do with each and when. Small builders make objects and tasks
 * with defaults that a case overrides. The rights in stored are set anew before each test, because
 * objectActions depends on them.
 */
import { beforeEach, expect, test } from 'vitest'
import type { AcceptanceObject, AcceptanceTask } from '@/api/endpoints/xunjian_task'
import type { FieldDef } from '@/api/fields'
import { stored } from '@/api/stored'
import { matchOf, objectActions, outOfTurn, stateOf, tooEarly } from './objects'
import { type ObjectNode, progressOf, treeOf } from './tree'

const check: FieldDef = { id: 1, name: '外观', fieldName: 'waiguan', fieldType: 'text', defType: 'self', display: 1 }
/**
 * The template has one check by default, because outOfTurn lets objects without checks pass. The
 * name repeats type and id, so that outlines are readable.
 */
const object = (object_type: number, object_id: number, more: Partial<ObjectNode> = {}): ObjectNode => ({
  template_data: { operationpoint: [check] },
  object_type,
  object_id,
  object_name: `${object_type}-${object_id}`,
  is_xunjian: 0,
  only_parent: 0,
  ...more,
})
const task = (more: Partial<AcceptanceTask> = {}): AcceptanceTask => ({ id: 1, status: 1, ...more })

beforeEach(() => {
  stored.using = [{ name: 'xunjian', operation: 'edit_xj_task' }]
})

/**
 * Writes a tree as text: + or - tells whether a node and all below it are done, and brackets hold
 * its children. So 4-1+(3-5+) is point 1, done, with machine 5 in it, also done.
 */
const outline = (nodes: ObjectNode[]): string =>
  nodes
    .map(({ object_name, children, is_all_xunjian }) => {
      // Undefined means that the tree set no state. The cases expect this for departments and
      // parts, and for lists without nesting.
      const mark = is_all_xunjian === undefined ? '' : is_all_xunjian ? '+' : '-'
      return object_name + mark + (children ? `(${outline(children)})` : '')
    })
    .join(' ')

const done = { is_xunjian: 1 }
/**
 * A group has no state of its own, so only its children can make it done.
 */
const group = { only_parent: 1, is_xunjian: undefined }

test.each<[string, AcceptanceObject[], string]>([
  ['no nesting: the order of the server', [object(3, 2, { xh: 9 }), object(3, 1, { xh: 1 })], '3-2 3-1'],
  [
    'point, customer, machine and part; two types can have the same id',
    [
      object(5, 1, { equip_id: 7, xh: 1 }),
      object(3, 7, { customer_id: 7, xh: 2 }),
      object(1, 7, { xh: 3 }),
      object(4, 7, { customer_ids: [{ id: '7' }], xh: 4 }),
    ],
    '4-7-(1-7-(3-7-(5-1)))',
  ],
  [
    'the first point that lists an object gets it; a part is never listed',
    [
      object(4, 1, { equip_ids: [{ id: 5 }], ...done }),
      object(4, 2, { equip_ids: [{ id: 5 }], ...done }),
      object(5, 5, done),
      object(3, 5, done),
    ],
    '4-1+(3-5+) 4-2+ 5-5',
  ],
  [
    'a customer that is only a group is done when its children are',
    [
      object(1, 1, group),
      object(2, 1, { customer_id: 1, ...done }),
      object(4, 1, { customer_ids: [{ id: 1 }], ...done }),
      object(1, 2, group),
      object(2, 2, { customer_id: 2 }),
      object(4, 2, { customer_ids: [{ id: 2 }], ...done }),
    ],
    '4-1+(1-1+(2-1)) 4-2-(1-2-(2-2))',
  ],
  [
    'sorted at every level, unnumbered first',
    [
      object(1, 1, { xh: 2 }),
      object(2, 1, { customer_id: 1, xh: 5 }),
      object(2, 2, { customer_id: 1, xh: 3 }),
      object(3, 1),
    ],
    '3-1- 1-1-(2-2 2-1)',
  ],
])('tree: %s', (_, objects, expected) => {
  // The input must stay as it was: treeOf may neither reorder the list nor add children to the
  // given objects.
  const before = structuredClone(objects)
  expect(outline(treeOf(objects))).toBe(expected)
  expect(objects).toEqual(before)
})

test('groups do not count as objects, and a task without objects is empty', () => {
  // The group is left out, which leaves two objects: 3-1 is done and 3-2 is waiting.
  const { total, done: worked, waiting } = progressOf([object(1, 1, group), object(3, 1, done), object(3, 2)])
  expect([total, worked, waiting.length]).toEqual([2, 1, 1])
  expect(progressOf(undefined)).toEqual({ total: 0, done: 0, waiting: [] })
  expect(treeOf(undefined)).toEqual([])
})

const draft = { is_xunjian: 1, is_save: 1 }

// Each row has the object's fields, the task's fields, the state and the actions. A draft stays
// editable even in a suspended task, as is_save is checked before the task's status. A review
// locks uploaded records, but not one that is still unsent. Flags may be numbers or strings.
test.each<[Partial<ObjectNode>, Partial<AcceptanceTask>, string, string]>([
  [{}, {}, '未验收', '验收'],
  [{}, { status: 2 }, '未验收', ''],
  [{}, { only_scan: '1' }, '未验收', ''],
  [{ only_parent: 1 }, {}, '未验收', ''],
  [draft, { status: 4, only_scan: 1 }, '已保存', '验收'],
  [{ ...draft, unsent: '待上传' }, {}, '已保存', '验收'],
  [done, { status: 2 }, '已验收', '修改 查看'],
  [done, { shenhe_status: 1 }, '已验收', '查看'],
  [{ ...done, unsent: '待上传' }, { shenhe_status: 1 }, '待上传', '修改 查看'],
])('an object %o of a task %o is %s and offers "%s"', (state, of, name, actions) => {
  expect(stateOf(object(3, 1, state))).toBe(name)
  expect(objectActions(object(3, 1, state), task(of)).join(' ')).toBe(actions)
})

test('administrators need the right to change records, too', () => {
  stored.using = []
  stored.user = { user_type: 1 } as never
  expect(objectActions(object(3, 1, done), task())).toEqual(['查看'])
})

test.each([
  ['2026-12-22 10:00:01', true],
  ['2026-12-22 10:00:00', false],
  ['2026/12/23', true],
  ['', false],
  ['尽快', false],
  [undefined, false],
])('a task for %s is too early: %s', (xunjian_time, early) => {
  // The clock stands at 2026-12-22 10:00:00. A start at that very second is allowed, one second
  // later is too early, and a date without a time starts at midnight. Text without a full date
  // never blocks.
  expect(!!tooEarly({ xunjian_time }, new Date(2026, 11, 22, 10))).toBe(early)
})

test('an ordered task follows the server list, skipping objects without a template', () => {
  const lost = object(3, 3, { template_data: undefined })
  const objects = [object(1, 9, group), object(3, 1, done), lost, object(3, 2, { xh: 5 }), object(2, 2, { xh: 1 })]
  const ordered = task({ is_order: '2', xunjian_object: objects })
  // The next object is 3-2, the first in the list that is neither a group, done nor without
  // checks. Its xh of 5 doesn't put it behind 2-2 with 1. So the group and 2-2 are refused, and
  // 3-2 may go ahead.
  expect(objects.map(each => !!outOfTurn(each, ordered))).toEqual([true, false, false, false, true])
  expect(outOfTurn(objects[4]!, { ...ordered, is_order: 1 })).toBeUndefined()
})

test('a code finds its object by type and id', () => {
  const objects = [object(1, 30), object(2, 30), object(3, 3)]
  // For a department, depart_id counts and id is ignored. Customer 30 has the same id but another
  // type, and toBe demands the object itself, not a copy.
  expect(matchOf({ type: 'depart', id: 3, depart_id: 30 }, objects)).toBe(objects[1])
  expect(matchOf({ type: 'xj_location', id: 3 }, objects)).toBe('当前验收任务没有匹配到该点位！')
  expect(matchOf({ type: 'spare', id: 3 }, objects)).toBe('没有匹配到该对象！')
})
