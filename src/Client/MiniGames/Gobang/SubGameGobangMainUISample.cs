using DefProto;
using Color = DefProto.Gobang.Types.Color;
using Phase = DefProto.Gobang.Types.Phase;

namespace Gallery;

public sealed class SubGameGobangMainUISample : Sample
{
    public void Upright()
    {
        World.Current.Surface.Resize(720, 1280);
        Usual();
    }

    public void Waiting()
    {
        World.Current.Surface.IsPortrait = true;
        TableManager.Instance.LoadTables();
        SubGameManager.Instance.StartGame(SubGameType.Gobang, []);
    }

    public void Usual()
    {
        Waiting();
        var now = TimeUtil.GetServerTimeStampToMilliseconds();
        var info = new SCGobangInfoPush { Phase = Phase.Running, CurrentTurnUid = 1, TurnBeginTime = now - 12_000, TurnCountdown = 30_000 };
        info.Players.Add(0, new() { Nickname = "小满", PhotoUrl = "avatar:300001", Color = Color.Cblack });
        info.Players.Add(1, new() { Uid = 1, Nickname = "大熊", PhotoUrl = "avatar:300004", Color = Color.Cwhite });
        EventDispatcher.Instance.DispatchEvent(EventType.SubGameGobangInfoPush, info);
    }
}
