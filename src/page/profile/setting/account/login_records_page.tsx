import { silently } from '../../../../answers/look_up'
import type { LoginRecord } from '../../../../model/login_record'
import { appNavigator } from '../../../../navigation/navigator'
import { page, PageState, state } from '../../../../navigation/page_state'
import { routeKinds } from '../../../../navigation/route_kinds'
import { HttpApi } from '../../../../net/http_api'
import type { GetLatestLoginRecordsResponse } from '../../../../net/response/account_responses'
import { showErrorSnackBar } from '../../../../utils/message'
import { runBusy } from '../../../../utils/run_busy'
import { Sheet } from '../../../../widget/dialogs/sheet'
import { Glyph } from '../../../../widget/icons/glyph'
import { EmptyView, ListFooter } from '../../../../widget/state_views'
import { TimeLabel } from '../../../../widget/text/time_label'
import { SettingFrame } from '../setting_frame'
import styles from './account.module.css'

/** Is left with true when the record is to be deleted. */
class RecordSheetState extends PageState<LoginRecord, true> {}

const RecordSheet = page(RecordSheetState, ({ state }) => (
  <Sheet label={state.args.displayName} class={styles.details} onClose={() => state.pop()}>
    <dl>
      <dt>设备类型</dt>
      <dd>{state.args.displayName}</dd>
      <dt>最近登录时间</dt>
      <dd>
        <TimeLabel at={state.args.loginTime} />
      </dd>
      <dt>最近登录所在地</dt>
      <dd>{state.args.ipLocation}</dd>
    </dl>
    <button class={styles.greyButton} onClick={() => state.pop(true)}>
      删除该记录
    </button>
  </Sheet>
))

class LoginRecordsPageState extends PageState {
  @state accessor records: LoginRecord[] = []
  @state accessor isLoading = false
  isLoaded = false

  override initState() {
    void this.loadData()
  }

  async loadData() {
    const take = ({ records }: GetLatestLoginRecordsResponse) => {
      this.isLoaded = true
      this.records = records
    }
    await runBusy(this, 'isLoading', () => this.learn(HttpApi.getLatestLoginRecords, {}, take, silently))
  }

  async showDetails(record: LoginRecord) {
    if (!(await appNavigator.show(RecordSheet, record, routeKinds.actionSheet))) return
    const { code, msg } = await appNavigator.showBusy(HttpApi.deleteLoginRecord({ uuid: record.uuid }))
    if (code !== 0) return showErrorSnackBar(msg)
    this.records = this.records.filter(({ uuid }) => uuid !== record.uuid)
  }
}

/** The devices on which the account has signed in. */
export const LoginRecordsPage = page(LoginRecordsPageState, ({ state }) => {
  const { records, isLoading, isLoaded } = state
  return (
    <SettingFrame state={state} title="最近登录记录" look={records.length || isLoading ? 'grey' : 'white'}>
      {records.map((record, index) => (
        <div key={index} class={styles.record}>
          <p>
            {record.displayName}
            <small>
              <TimeLabel at={record.loginTime} />
            </small>
          </p>
          <button aria-label={`${record.displayName}的详情`} onClick={() => void state.showDetails(record)}>
            <Glyph name="moreHoriz" size={20} color="var(--ink)" />
          </button>
        </div>
      ))}
      {isLoaded && !records.length ? (
        <EmptyView text="最近没有登录记录" />
      ) : (
        <ListFooter
          isLoading={isLoading}
          noMoreData={isLoaded}
          noMoreDataText=""
          onTap={() => void state.loadData()}
        />
      )}
    </SettingFrame>
  )
})
