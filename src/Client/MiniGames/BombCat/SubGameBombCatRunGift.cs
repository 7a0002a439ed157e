using DefProto;

namespace Client;

/// <summary>Something to throw at one of the others, in the middle of the game.</summary>
public sealed class SubGameBombCatRunGift : SubGameBombCatGiftWindow
{
    private protected override string Source => "BombCatRunGift";

    public override void OnOpened(object? arg)
    {
        base.OnOpened(arg);
        if (arg is DefProto.BombCat.Types.Player target)
        {
            Show([target], Game?.GetPlayerInfo(DataManager.Instance.uid)?.Gifts ?? []);
            TrackPointManager.TrackPoint(
                TrackPointManager.EVENT_UI_POP, ("ui_name", "bomb_cat_interactive_gift"), ("param1", target.Uid),
                ("param2", FormTeamDataManager.Instance.GameUid));
        }
        EventDispatcher.Instance.AddListener<SCBombCatInfoPush>(EventType.SubGameBombCatInfoPush, OnInfo);
    }

    private void OnInfo(SCBombCatInfoPush push)
    {
        if (push.Phase == DefProto.BombCat.Types.Phase.Settle) Close();
    }
}
