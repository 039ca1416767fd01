import { useState } from 'preact/hooks'
import {
  AppBar,
  BottomRightShadowText,
  DialogActionButton,
  IconButton,
  Next,
  RoundWhiteButton,
  ShadowSplitLine,
  SplitLine,
  TextButton,
} from '../src/widget/bars'
import { RippleButton } from '../src/widget/buttons'
import { GradientLoadingButton, RippleLoadingButton } from '../src/widget/waiting/loading_buttons'
import { HeaderView } from '../src/widget/avatars/header_view'
import { FlickrLoadingWidget, LoadingView } from '../src/widget/waiting/loading_view'
import { LogoView } from '../src/widget/logo_view'
import { SubItem, SubSwitchAction, SubTextAction, SubTextArrowAction } from '../src/widget/setting_rows'
import { Spinner } from '../src/widget/waiting/spinner'
import { Phone, Row, Shown } from './phone'

const nothing = () => {}
const grey = { eyeColor: '#e7e8e5', bodyColor: '#e7e8e5', backgroundColor: '#f8faf6', lineColor: '#d0d3cc' }
const blue = { eyeColor: '#ccc', bodyColor: '#3366cc', backgroundColor: '#f0f0f0', lineColor: '#777' }

function Buttons() {
  const [isLoading, setLoading] = useState(false)
  const work = () => {
    setLoading(true)
    setTimeout(() => setLoading(false), 1500)
  }
  return (
    <>
      <RippleLoadingButton text="加入群聊" isLoading={isLoading} onTap={work} />
      <GradientLoadingButton isLoading={isLoading} onTap={work} />
    </>
  )
}

function Switches() {
  const [isOn, setOn] = useState(true)
  return (
    <>
      <SubSwitchAction title="消息免打扰" value={isOn} onChange={setOn} borderRadius="15px 15px 0 0" />
      <SubSwitchAction
        title="置顶聊天"
        value={!isOn}
        onChange={value => setOn(!value)}
        titleColor="#f82045"
      />
    </>
  )
}

export default () => (
  <Phone>
    <Shown name="AppBar">
      <AppBar
        leadingWidth={85}
        leading={<TextButton text="取消" onTap={nothing} />}
        title="选择好友"
        actions={<Next text="完成" fontSize={14} onTap={nothing} />}
      />
      <AppBar
        leading={<RoundWhiteButton onTap={nothing} />}
        title="一个很长很长很长很长很长很长的标题会被截断"
        backgroundColor="#fff"
        actions={
          <>
            <IconButton onTap={nothing} />
            <Next text="下一步" isReady={false} fontSize={14} onTap={nothing} />
          </>
        }
      />
    </Shown>
    <Shown name="buttons">
      <Row>
        <RippleButton width={70} height={32} buttonText="加好友" onTap={nothing} />
        <RippleButton width={100} height={35} borderColor="#161616" buttonText="刷新" onTap={nothing} />
        <DialogActionButton onTap={nothing} />
        <GradientLoadingButton isLoading={false} enabled={false} onTap={nothing} />
        <GradientLoadingButton isLoading onTap={nothing} />
        <RippleLoadingButton text="加入群聊" isLoading onTap={nothing} />
        <Buttons />
      </Row>
    </Shown>
    <Shown name="loaders">
      <Row>
        <LoadingView />
        <LoadingView color="#c4f516" dotSize={6} spacing={4} />
        <FlickrLoadingWidget size={20} leftDotColor="#d7ff24e6" rightDotColor="#19dfac99" />
        <FlickrLoadingWidget size={60} leftDotColor="#d7ff24" rightDotColor="#19dfac" />
        <Spinner size={20} color="#353e35" track="#353e3533" />
      </Row>
    </Shown>
    <Shown name="setting rows">
      <SubItem title="账号与安全" onTap={nothing} borderRadius="15px 15px 0 0" />
      <SubItem title="语言" subText="简体中文" onTap={nothing} />
      <SubItem title="一个很长很长很长的设置名称" subText="同样很长很长很长很长的说明文字" onTap={nothing} />
      <SubItem title="版本" subText="1.0.0" showArrow={false} onTap={nothing} borderRadius="0 0 15px 15px" />
      <br />
      <Switches />
      <br />
      <SubTextAction label="昵称" value="李小明" borderRadius="15px 15px 0 0" />
      <SubTextAction label="性别" value="" placeholder="请选择" />
      <SubTextArrowAction label="简介" value="在路上，一直在路上，还要走很远很远很远" onTap={nothing} />
      <SubTextArrowAction label="地区" value="" onTap={nothing} borderRadius="0 0 15px 15px" />
    </Shown>
    <Shown name="lines, caption, logo, face">
      <SplitLine color="#fff" height={2} margin="4px 40px" />
      <ShadowSplitLine margin="4px 40px" />
      <Row>
        <LogoView size={45} borderRadius={12} />
        <HeaderView size={45} {...grey} />
        <HeaderView size={45} {...blue} />
        <HeaderView size={120} {...blue} />
        <HeaderView size={45} lineWidth={0} {...blue} />
        <BottomRightShadowText text="00:12" />
      </Row>
    </Shown>
  </Phone>
)
