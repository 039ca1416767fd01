import { HttpErrorResponse } from '../src/net/network'
import { BaseResponse } from '../src/net/response/base_response'
import {
  EmptyView,
  ListFooter,
  TipView,
  UserProfileListState,
  UserProfileTipView,
} from '../src/widget/state_views'
import { CounterText } from '../src/widget/text/counter_text'
import { ImageErrorTip, VideoPlayErrorTip } from '../src/widget/pictures/error_tips'
import { imageBorderRadius } from '../src/widget/pictures/image_border_radius'
import { ImageSettingItem } from '../src/widget/pictures/image_setting_item'
import { LocateToChatRecord } from '../src/page/chat/search/locate_to_chat_record'
import { MediaPermissionItem } from '../src/widget/media_permission_item'
import { TipChat } from '../src/page/media/card/bubbles'
import { TipText } from '../src/widget/tip_text'
import './demo'
import { Phone, Row, Shown } from './phone'

const nothing = () => {}
const errors = [
  HttpErrorResponse.ossFileExpired,
  HttpErrorResponse.ossFileNotFound,
  HttpErrorResponse.ossUnexpectedError,
  HttpErrorResponse.videoPlayUnexpectedError,
  new BaseResponse(4000, '服务器的说明'),
]

export default () => (
  <Phone>
    <Shown name="ListFooter">
      <Row>
        <ListFooter isLoading={false} noMoreData />
        <ListFooter isLoading noMoreData={false} />
        <ListFooter isLoading={false} noMoreData={false} />
      </Row>
    </Shown>
    <Shown name="TipText, TipChat">
      <TipText text="推荐用户" />
      <TipChat isSender />
      <TipChat isSender={false} />
    </Shown>
    <Shown name="ImageErrorTip, VideoPlayErrorTip">
      {[ImageErrorTip, VideoPlayErrorTip].map((Tip, kind) => (
        <Row key={kind}>
          {errors.map(response => (
            <div key={response.msg} style="width: 100px; height: 90px; background: #8ac">
              <Tip response={response} borderRadius="10px" />
            </div>
          ))}
        </Row>
      ))}
    </Shown>
    <Shown name="MediaPermissionItem, CounterText, LocateToChatRecord">
      <Row>
        {[-1, 1, 2, 3, 4, 7].map(value => (
          <MediaPermissionItem key={value} value={value} onTap={nothing} />
        ))}
        <CounterText count={7} limit={20} />
        <LocateToChatRecord onTap={nothing} />
      </Row>
    </Shown>
    <Shown name="ImageSettingItem">
      <ImageSettingItem />
    </Shown>
    <Shown name="imageBorderRadius">
      {[1, 2, 3].map(count => (
        <div key={count} style="display: flex; gap: 2px; margin: 8px">
          {Array.from({ length: count }, (_, index) => (
            <div
              key={index}
              style={{
                width: '80px',
                height: '40px',
                background: '#8ac',
                borderRadius: imageBorderRadius(index, count, 5, 20),
              }}
            />
          ))}
        </div>
      ))}
    </Shown>
    <Shown name="TipView, EmptyView, UserProfileTipView">
      <TipView
        image="images/ic_no_network.png"
        text="似乎与网络断开了"
        buttonText="刷新"
        paddingVertical={20}
        onTap={nothing}
      />
      <EmptyView text="还没有任何收藏" />
      <UserProfileTipView state={UserProfileListState.Empty} userId="li" />
      <UserProfileTipView state={UserProfileListState.ServerError} userId="li" />
    </Shown>
  </Phone>
)
