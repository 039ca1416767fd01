// The video editor’s enumerations. They travel to the phone’s canvas and back as their index.

export enum RenderElementType {
  Text,
  Image,
  Music,
  /** A voice-over. */
  Audio,
  Filter,
}

export enum FilterType {
  None,
  Fresh,
  White,
  Warm,
  Milk,
  Cold,
  RetroI,
  RetroII,
  HongKong,
  LightGreen,
  Sea,
  Sunset,
  Kamakura,
  Film,
  ColdWhite,
  Gray,
  Gray2,
  Gray3,
  BlackWhite,
  BlackWhite2,
}

/** How a text or a picture comes in. */
export enum AnimationType {
  NONE,
  FADE_IN,
  ZOOM_IN,
  ZOOM_OUT,
  DROP_IN,
  MOVE_IN,
  ROTATE_IN,
  BLUR_IN,
}

/** What leads from one clip to the next. */
export enum VideoTransferType {
  NONE,
  BLACK,
  WHITE,
  ZOOM_IN,
  ZOOM_OUT,
  LEFT_IN,
  RIGHT_IN,
  TOP_IN,
  BOTTOM_IN,
}

export enum ElementActionType {
  None,
  Split,
  Speed,
  Copy,
  Volume,
  Delete,
  Add,
  Edit,
  Animation,
}

export enum VideoActionType {
  None,
  Split,
  Volume,
  Speed,
  Copy,
  Delete,
  Add,
  Rotate,
}

export enum VideoState {
  PREPARE,
  PLAY,
  PAUSE,
  END,
}

/** How the time line is moved. */
export enum FrameScrollState {
  Start,
  Scrolling,
  End,
}

// Those below never leave the app.

/** A command of the editor's top bar or toolbar. */
export enum EditVideoAction {
  Cancel,
  VolumeOff,
  VolumeOn,
  Play,
  Pause,
  Filter,
  Text,
  Music,
  Audio,
  Image,
  Export,
}

/** The panel that is open. */
export enum SelectActionType {
  None,
  Transfer,
  Video,
  Element,
  Filter,
  Text,
  Image,
  Music,
  Audio,
}

/** The tabs of the text editor. */
export enum TextActionType {
  Text,
  Stroke,
  Background,
  Shadow,
  Align,
  Family,
}

/** Whether a font is on the phone. */
export enum ResourceState {
  Cloud,
  Downloading,
  Downloaded,
}
