import { GroupCache, NewGroup } from '../../../cache/people/group_cache'
import { UserCache } from '../../../cache/people/user_cache'
import type { Group } from '../../../model/group'
import { SimpleUser } from '../../../model/user'
import { appNavigator } from '../../../navigation/navigator'
import { state } from '../../../navigation/page_state'
import { HttpApi } from '../../../net/http_api'
import { latestOnly } from '../../../utils/latest_only'
import { TextEditorState } from '../../../widget/editor/editor_state'
import { LetterRows } from '../../../widget/people/letter_rows'
import { MissingUsers } from '../../../widget/people/missing_users'

interface GroupBody {
  groupName: string
  memberIds: string[]
}

/** A friend group's name, which is its `text`, and its members. It is left with the group as the server has saved it. */
abstract class GroupEditorState<Args> extends TextEditorState<Args, Group> {
  @state accessor memberIds: string[] = []

  protected abstract readonly selectorTitle: string
  /** Makes the rows those of the present `memberIds`. */
  protected abstract readMembers(): Promise<void>
  protected abstract save(body: GroupBody): Promise<void>

  readonly #readMembers = latestOnly(async () => {
    if (this.mounted) await this.readMembers()
  })

  async chooseMembers() {
    const chosen = await appNavigator.push('/friendsSelector', {
      selectedUserIds: this.memberIds,
      title: this.selectorTitle,
      actionText: '确定',
      skipSelectedUserIds: false,
    })
    if (chosen) await this.setMembers(chosen)
  }

  removeMember(userId: string) {
    return this.setMembers(this.memberIds.filter(id => id !== userId))
  }

  async finish() {
    if (this.text) await this.save({ groupName: this.text, memberIds: this.memberIds })
  }

  protected setMembers(memberIds: string[]) {
    this.memberIds = memberIds
    return this.#readMembers()
  }
}

export class AddGroupPageState extends GroupEditorState<void> {
  @state accessor people = new LetterRows([])
  protected readonly selectorTitle = '选择分组成员'
  readonly #group = new NewGroup()

  protected get initialText() {
    return ''
  }

  protected async readMembers() {
    this.people = new LetterRows(await UserCache.getFriendByIds(this.memberIds))
  }

  protected save({ groupName, memberIds }: GroupBody) {
    return this.send(
      () => this.#group.make(groupName, memberIds),
      ({ group }) => group,
      '创建失败',
    )
  }
}

export class EditGroupPageState extends GroupEditorState<{ group: Group }> {
  /** Made anew with the rows, so that a batch asked for earlier is never shown. */
  @state accessor missing: MissingUsers | undefined
  #stored: SimpleUser[] = []
  protected readonly selectorTitle = '选择好友'

  protected get initialText() {
    return this.args.group.name
  }

  get members(): SimpleUser[] {
    return [...this.#stored, ...(this.missing?.users ?? [])]
  }

  override initState() {
    super.initState()
    void this.setMembers([...this.args.group.memberIds])
  }

  protected async readMembers() {
    const { memberIds } = this
    this.#stored = SimpleUser.usersToSimpleUsers(await UserCache.queryUserByIds(memberIds))
    if (!this.mounted) return
    const known = new Set(this.#stored.map(({ id }) => id))
    const missingIds = [...new Set(memberIds)].filter(id => !known.has(id))
    this.missing = new MissingUsers(
      missingIds,
      ids => HttpApi.getGroupMembers({ groupId: this.args.group.id, memberIds: ids }),
      () => this.redraw(),
    )
    void this.missing.loadBatch()
  }

  protected save({ groupName, memberIds }: GroupBody) {
    return this.send(
      () => GroupCache.saveGroup(this.args.group.id, groupName, memberIds),
      ({ group }) => group,
      '更新失败',
    )
  }
}
