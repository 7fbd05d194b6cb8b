/*
 * Serves the acceptance task requests from one shared task list. Reading goes through
 * `visibleTasks` and `search`, then `rowOf` or `shown` joins each object with its stored record.
 * Writing goes through `find`, which refuses tasks hidden from the member, then `saveRecord` and
 * `updateStatus`. A task that needs approval ends in one of two ways: with dealers, `review`
 * decides it on the spot; without them, `startFlow` opens a work flow whose end writes the result
 * back. Tasks are changed in place, so the next request sees the new state.
 */
import { objectTypes } from '../../src/api/endpoints/objectTypes.ts'
import type { AcceptanceObject, SentRecord, TaskRow } from '../../src/api/endpoints/xunjian_task'
import { acceptanceRecords, keepRecord, recordError, recordInTask, recordsOfObject } from './acceptanceRecords.ts'
import { acceptanceTasks, type Task } from './acceptance.ts'
import { tagOn } from '../codes.ts'
import { acceptanceFlow } from '../approvals/flows.ts'
import { may } from '../people.ts'
import { FILES } from '../pictures.ts'
import { type Handlers, type Params, Refusal, Success } from '../answer.ts'
import { includesText, inPeriod } from '../tables.ts'
import { pageOf, perWorld, same } from '../tools.ts'
import { approvalsOf, awaitsChoiceOf, stageOf, startApproval, waitingFor } from '../approvals/workFlow.ts'
import type { Member, World } from '../world.ts'

/**
 * `user_ids` is a comma-separated text, so the number is turned into text and compared with whole
 * entries: with '12,3', user 3 is assigned but user 2 is not. Without `user_ids` the split gives
 * one empty entry, which matches nobody.
 */
const isAssigned = ({ user_ids = '' }: Task, { user }: Member) => user_ids.split(',').includes(String(user.id))
/**
 * Being assigned rules out reviewing, even for a member who holds the right, so inspectors don't
 * decide on their own work.
 */
const mayReview = (task: Task, member: Member) => !isAssigned(task, member) && may(member, 'xunjian', 'guaqi_task')

/** The ways in which a task's approval can concern a member. */
const approvals = {
  // `shenhe_status` is 1 while a decision is pending, 2 once agreed and 3 once rejected.
  waiting: (task: Task, member: Member) => same(task.shenhe_status, 1) && mayReview(task, member),
  handled: (task: Task, member: Member) => [2, 3].includes(Number(task.shenhe_status)) && mayReview(task, member),
  // Any state from 1 on counts here. A missing status becomes NaN, which is not above 0, so a task
  // that was never submitted stays out.
  started: (task: Task, member: Member) => Number(task.shenhe_status) > 0 && isAssigned(task, member),
  // The author is told about results, so a pending task (1) doesn't match yet.
  copied: (task: Task, { user }: Member) => Number(task.shenhe_status) > 1 && task.author_id === user.id,
}

/**
 * The flags are tested in this order: `is_my_create` wins over `is_copy`, and `task_state` matters
 * when neither is set. A request with none of the three asks for waiting tasks.
 */
function approvalAsked({ task_state, is_my_create, is_copy }: Params): keyof typeof approvals {
  if (is_my_create) return 'started'
  if (is_copy) return 'copied'
  return same(task_state, 20) ? 'handled' : 'waiting'
}

/** When customers were asked to sign on their own phones, which takes them a few seconds. */
const requestTimes = perWorld(() => new Map<string, number>())

/** Acceptance tasks with their objects and approvals. */
export function inspectionHandlers(world: World): Handlers {
  // The handlers change these task objects directly, and deletion splices this very array.
  // Filtered lists hold the same objects, so a change made through `find` is seen everywhere.
  const tasks = acceptanceTasks(world)
  // The head office manages all tasks, even for dealers' customers.
  const manages = (member: Member) => !member.user.network_id && may(member, 'xunjian', 'guaqi_task')
  const visibleTasks = (member: Member) => tasks.filter(task => isAssigned(task, member) || manages(member))

  // Looks among the visible tasks, so a task the member may not see gives the same refusal as one
  // that doesn't exist.
  function find(id: unknown, member: Member): Task {
    const task = visibleTasks(member).find(one => same(one.id, id))
    if (!task) throw new Refusal('验收任务不存在或已被删除')
    return task
  }

  /** An object with the result of its inspection. */
  function shown(task: Task, object: AcceptanceObject): AcceptanceObject {
    // Works on copies, so the task's own objects never carry inspection results. Without a record
    // `is_xunjian` stays unset, which is what `rowOf` relies on when it counts.
    const record = recordInTask(world, task.id, object)
    const tagged = { ...object, nfc_id: tagOn(world, Number(object.object_type), object.object_id) }
    if (!record) return tagged
    return {
      ...tagged,
      is_xunjian: 1,
      is_save: record.is_save,
      xunjian_record_id: record.id,
      xunjian_result: record.result,
      xunjian_status: record.status,
      xunjian_time: record.addtime,
      sign_address: record.sign_address,
      merchant_user_name: record.merchant_user_name,
    }
  }

  // The row's `xunjian_object` is narrowed to objects whose record is merely saved, not submitted.
  // With five entries, one of them a group, and two records of which one is a draft, the row gets
  // `total_xj_num` 4, `has_xj_num` 2 and a list of one.
  function rowOf(task: Task): TaskRow {
    const objects = task.xunjian_object.filter(({ only_parent }) => !only_parent).map(object => shown(task, object))
    return {
      ...task,
      total_xj_num: objects.length,
      has_xj_num: objects.filter(({ is_xunjian }) => is_xunjian).length,
      xunjian_object: objects
        .filter(({ is_save }) => is_save)
        .map(({ object_type, object_id, object_name }) => ({ object_type, object_id, object_name, is_save: 1 })),
    }
  }

  // Each condition lets all tasks through when its value is missing, so the filters can be
  // combined freely. An object is matched by id and type together, on the same entry.
  const search = (query: Params, member: Member) => {
    const { keyword, plan_name, group_id, object_name, object_type, object_id, status = -1 } = query
    // The period may come under either key; `xunjian_time` wins. An empty list sets no limit.
    const days = (query.xunjian_time ?? query.task_time) as string[] | undefined
    const hasObject = (task: Task, test: (object: AcceptanceObject) => boolean) => task.xunjian_object.some(test)
    // Filtering makes a new array, so the sort at the end doesn't reorder the shared list. That
    // sort puts pinned tasks first, and tasks with equal `is_top` keep their order.
    return visibleTasks(member)
      .filter(task => same(status, -1) || same(task.status, status))
      .filter(task => !plan_name || includesText(task.plan_name, String(plan_name)))
      .filter(task => !group_id || same(task.group_id, group_id))
      .filter(task => !days?.length || inPeriod(task.xunjian_time, days))
      .filter(task => !object_name || hasObject(task, object => includesText(object.object_name, String(object_name))))
      .filter(
        task =>
          !object_id ||
          hasObject(task, object => same(object.object_id, object_id) && same(object.object_type, object_type)),
      )
      .filter(
        task =>
          !keyword ||
          [task.order_sn, task.plan_name].some(text => includesText(text, String(keyword))) ||
          hasObject(task, object => includesText(object.object_name, String(keyword))),
      )
      .sort((one, other) => Number(other.is_top) - Number(one.is_top))
  }

  /** The objects to inspect: no groups, and none whose template was deleted. */
  const objectsToInspect = (task: Task) =>
    task.xunjian_object.filter(({ only_parent, template_data }) => !only_parent && template_data)

  // Shared by adding and editing. All checks run before `keepRecord`, so a refused record leaves
  // the store untouched. The caller must have checked the member's rights already.
  function saveRecord(task: Task, sent: SentRecord, member: Member) {
    // While a decision is pending, the reviewers must see what was submitted.
    if (same(task.shenhe_status, 1)) throw new Refusal('验收任务正在审核，不能修改')
    const object = task.xunjian_object.find(
      one => same(one.object_id, sent.object_id) && same(one.object_type, sent.object_type),
    )
    if (!object || object.only_parent) throw new Refusal('此任务没有该验收对象')
    const error = recordError(sent)
    if (error) throw new Refusal(error)
    keepRecord(world, sent, member)
    return new Success(sent.is_save ? '保存成功' : '提交成功')
  }

  /** Updates a task's status after a new record. */
  function updateStatus(task: Task) {
    // Reads the records from the store, so it has to run after `saveRecord`; before that it would
    // miss the record just sent.
    const records = objectsToInspect(task).map(one => recordInTask(world, task.id, one))
    // A missing record and a draft both count as not done. With three objects, two submitted and
    // one draft, the result is false. With nothing to inspect, `every` gives true.
    const done = records.every(record => record && !record.is_save)
    // When all is submitted, a task without approval is completed at once (2), while one that
    // needs approval keeps its status until the decision. Without dealers nothing more happens
    // here: `sub_xj_task_shenhe` takes over.
    if (!done) task.status = 1
    else if (!task.is_open_shenhe) task.status = 2
    // Without dealers, an inspector submits the task to the work flow himself.
    else if (world.settings.dealers) task.shenhe_status = 1
  }

  return {
    'api/xunjian/task/index'(query: Params, member) {
      // `select_type` switches from the plain list to the approval lists. The total is taken
      // before paging, and rows are built for the requested page alone.
      const found = search(query, member)
      const concerned = query.select_type ? found.filter(task => approvals[approvalAsked(query)](task, member)) : found
      return { list: pageOf(concerned, query).map(rowOf), total: concerned.length }
    },
    'api/xunjian/task/xunjian_task_shenpi_status'(query: Params, member) {
      // Uses the same search as the list, so the counts follow its filters. One task can count
      // twice: if its author is also its inspector and it was agreed (2), it is both started and
      // copied.
      const found = search(query, member)
      const count = (way: keyof typeof approvals) => found.filter(task => approvals[way](task, member)).length
      return {
        xunjian_shenpi_count: {
          total_dcl_count: count('waiting'),
          total_ycl_count: count('handled'),
          total_creater_count: count('started'),
          total_copy_me_count: count('copied'),
        },
      }
    },
    /** The records of a machine, or the tasks of any other object. */
    'api/xunjian/record/get_xj_detail_list'({ object_id, object_type, status = '', ...query }: Params, member) {
      // The two branches give different rows: a machine yields its records, with the result
      // repeated as `zongjie`, and other objects yield task rows from `search`. An empty `status`
      // keeps all of a machine's records.
      const found = same(object_type, objectTypes.machine)
        ? recordsOfObject(world, { object_type, object_id })
            .filter(record => status === '' || same(record.status, status))
            .map(record => ({ ...record, zongjie: record.status }))
        : search({ object_id, object_type }, member).map(rowOf)
      return { list: pageOf(found, query), total: found.length }
    },
    'api/xunjian/task/detail'({ id }: { id: unknown }, member) {
      // The spread of `flowState` comes after `has_appoval_permission` on purpose: if a work flow
      // is running, its answer replaces the simple one. Unlike in `rowOf`, groups stay in the
      // object list.
      const task = find(id, member)
      return {
        ...task,
        has_appoval_permission: Number(approvals.waiting(task, member)),
        ...flowState(world, task, member),
        xunjian_object: task.xunjian_object.map(object => shown(task, object)),
      }
    },
    /** No history is kept: every approval shows the current state. */
    'api/xunjian/task/xj_obj_history_record'({ work_flow_task_id }: { work_flow_task_id: unknown }, member) {
      // The request names an approval, not a task, so the task is found through the approvals that
      // belong to it. If none fits, the list is empty.
      const task = visibleTasks(member).find(({ id }) =>
        approvalsOf(world, { xunjian_task_id: id }).some(approval => same(approval.id, work_flow_task_id)),
      )
      return { object_list: task?.xunjian_object.map(object => shown(task, object)) ?? [] }
    },
    'api/xunjian/record/add_xj_record'(sent: SentRecord, member) {
      const task = find(sent.task_id, member)
      if (same(task.status, 2)) throw new Refusal('验收任务已完成，不能再提交')
      if (!isAssigned(task, member)) throw new Refusal('您不是此验收任务的验收人')
      if (same(task.status, 4)) throw new Refusal('验收任务已挂起')
      // A task without a time passes, because comparing undefined gives false. A time equal to now
      // passes too.
      if (task.xunjian_time! > world.now()) throw new Refusal('还未到达验收时间')
      // The reply is kept until the status is updated. If `saveRecord` refuses, it throws and the
      // status stays as it was.
      const reply = saveRecord(task, sent, member)
      updateStatus(task)
      return reply
    },
    /** Members with this right may edit records of others. */
    'api/xunjian/record/edit_xj_record'(sent: SentRecord, member) {
      // The right replaces being assigned, but `find` still limits the member to visible tasks.
      if (!may(member, 'xunjian', 'edit_xj_task')) throw new Refusal('您没有修改验收记录的权限')
      const known = acceptanceRecords(world).some(({ id }) => same(id, sent.task_record_id))
      if (!known) throw new Refusal('验收记录不存在')
      const task = find(sent.task_id, member)
      // Approval locks the records. `saveRecord` adds the refusal for a pending decision, so
      // records can be edited before submission and after a rejection.
      if (same(task.shenhe_status, 2)) throw new Refusal('验收任务已审核通过，不能修改')
      return saveRecord(task, sent, member)
    },

    'api/xunjian/task/set_cancel_top_task'({ task_id, is_top }: { task_id: number; is_top: number }, member) {
      find(task_id, member).is_top = Number(is_top)
      return new Success(is_top ? '置顶成功' : '已取消置顶')
    },
    'api/xunjian/task/update_task_status'({ record_ids, ...change }: Params, member) {
      // One request serves two purposes: with a `status` it suspends or enables tasks, without one
      // it carries an approval decision. A refusal stops the loop, and tasks handled before it
      // keep their change.
      for (const id of record_ids as number[]) {
        const task = find(id, member)
        if (change.status) setStatus(task, Number(change.status), member)
        else review(world, task, change, member)
      }
    },
    'api/xunjian/task/delete'({ record_ids }: { record_ids: number[] }, member) {
      if (!may(member, 'xunjian', 'delete_task')) throw new Refusal('您没有删除任务的权限')
      for (const id of record_ids) {
        const task = find(id, member)
        if (same(task.status, 2)) throw new Refusal('已完成的任务不能删除')
        // `find` returns the array's own object rather than a copy, so `indexOf` can locate it by
        // identity.
        tasks.splice(tasks.indexOf(task), 1)
      }
      return new Success('删除成功')
    },
    'api/xunjian/record/sub_xj_task_shenhe'({ xunjian_task_id }: { xunjian_task_id: number }, member) {
      const task = find(xunjian_task_id, member)
      if (!isAssigned(task, member)) throw new Refusal('您不是此验收任务的验收人')
      if (same(task.shenhe_status, 1)) throw new Refusal('验收任务正在审核')
      // `?? 1` makes an object without a record count as open, like a draft. For one missing, one
      // draft and one submitted record, two objects are open.
      const open = objectsToInspect(task).filter(one => recordInTask(world, task.id, one)?.is_save ?? 1)
      if (open.length) throw new Refusal(`还有${open.length}个对象未验收`)
      // Set before the flow starts, because the flow's `onEnd` later overwrites it with 2 or 3.
      // With dealers no flow is started, and the 1 waits for `review`.
      task.shenhe_status = 1
      if (!world.settings.dealers) startFlow(world, task, member)
      return new Success('已提交审核')
    },

    'api/xunjian/record/get_remote_sign_url'(asked: Params, member) {
      find(asked.task_id, member)
      // The whole request serves as the key, so the later question must carry the same fields in
      // the same order to find this time. Asking again restarts the wait.
      requestTimes(world).set(JSON.stringify(asked), Date.now())
      return { is_push: 0, url: `${FILES}sign/${asked.object_id}.svg` }
    },
    'api/xunjian/record/get_xunjian_record_sign_img'(asked: Params, member) {
      find(asked.task_id, member)
      const since = requestTimes(world).get(JSON.stringify(asked))
      // Uses the real clock, like the handler above. Without an earlier request, or within three
      // seconds of it, the caller is told to try again.
      if (!since || Date.now() - since < 3000) throw new Refusal('客户尚未签名，请稍后刷新')
      return `${FILES}sign/${asked.object_id}.svg`
    },
  }
}

/** The task's approval values for this member. */
function flowState(world: World, task: Task, { user }: Member) {
  // Returning undefined adds nothing when spread into the detail, so the value from
  // `approvals.waiting` stands.
  if (world.settings.dealers || !task.is_open_shenhe) return undefined
  const [approval] = approvalsOf(world, { xunjian_task_id: task.id })
  // Before the task is submitted there is no approval to describe, just the flow it will use.
  if (!approval) return { work_flow_id: acceptanceFlow.id }
  return {
    work_flow_id: approval.flow.id,
    task_id: approval.id,
    task_status: stageOf(approval).status,
    add_appoval_btn: Number(awaitsChoiceOf(approval, user)),
    has_appoval_permission: Number(waitingFor(approval).some(({ id }) => id === user.id)),
  }
}

const startFlow = (world: World, task: Task, { user }: Member) =>
  startApproval(world, {
    about: { xunjian_task_id: task.id },
    flow: acceptanceFlow,
    initiator: user,
    more: { xunjian_task_id: task.id },
    notify: () => {},
    // Runs when the flow ends and holds on to the task object. A rejection leaves `task.status`
    // alone, so the inspector can correct records and submit again, since submitting is refused
    // only while the state is 1.
    onEnd(agreed) {
      task.shenhe_status = agreed ? 2 : 3
      if (agreed) task.status = 2
    },
  })

function setStatus(task: Task, status: number, member: Member) {
  // Status 4 needs the right to suspend; any other value is treated as enabling.
  const [code, name] = status === 4 ? ['guaqi_task', '挂起'] : ['qiyong_task', '启用']
  if (!may(member, 'xunjian', code)) throw new Refusal(`您没有${name}任务的权限`)
  if (same(task.status, 2)) throw new Refusal('验收任务已完成')
  task.status = status
}

function review(world: World, task: Task, decision: Params, member: Member) {
  // Reuses the list's condition, so a decision is possible just where the task shows as waiting:
  // state 1, not one's own, and with the right.
  if (!approvals.waiting(task, member)) throw new Refusal('此任务无需您审核')
  const { shenhe_status, shenhe_advice = '', shenhe_user_sign = '' } = decision as Record<string, string>
  if (task.shenhe_ext_data?.is_open_shenhe_yjRequire && !shenhe_advice) throw new Refusal('请输入审核意见')
  task.shenhe_status = Number(shenhe_status)
  // The newest decision goes first and earlier ones are kept.
  task.task_shnehe_list = [
    {
      shenhe_status: task.shenhe_status,
      shenhe_advice,
      shenhe_user_sign,
      shenhe_time: world.now(),
      shenhe_user_name: member.user.name,
    },
    ...(task.task_shnehe_list ?? []),
  ]
  // Agreement also completes the task. After another decision the task's own status stays as it
  // was.
  if (same(shenhe_status, 2)) task.status = 2
}
