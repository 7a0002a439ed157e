using System.Globalization;

namespace Client;

/// <summary>Gifts and their effects.</summary>
public sealed partial class GiftManager : Singleton<GiftManager>, IOnClear
{
    public const int GiftLoveCarId = 100007;
    public const int GiftGobangAdmireId = 100018;
    public const int GiftGobangSuccessId = 100019;

    private readonly Dictionary<int, DefProto.Gift> gifts_proto = [];

    /// <summary>Everything that gifts need comes with the game.</summary>
    public static bool IsGiftReady => true;

    /// <summary>Learns what the server sells.</summary>
    public void UpdateAllGifts(IEnumerable<DefProto.Gift> gifts)
    {
        foreach (var gift in gifts) gifts_proto[gift.Id] = gift;
    }

    public DefProto.Gift? GetGiftProtoCfg(int id) => gifts_proto.GetValueOrDefault(id);

    public static TableGift? GetGiftLocalCfg(int id) => TableManager.Instance.GetGiftByID(id);

    /// <summary>Somebody in the scene has given somebody a gift.</summary>
    public void OnFennikGiftEvent(DefProto.Event happening)
    {
        var id = happening.Item?.TypeId ?? 0;
        if (GetGiftProtoCfg(id) is not { } config || GetGiftLocalCfg(id) is not { } row) return;
        var gift = new GiftInfo(config, happening, row, NameOf(happening.FromUid), NameOf(happening.TargetUid));
        if (id == GiftLoveCarId) SceneMan.Instance.GetCurrentSceneController<SceneParkController>()?.trainController.OnRecvGift(gift);
    }

    public void OnClear() => gifts_proto.Clear();

    private static string NameOf(long uid) => GameManager.Instance.GetPlayer(uid)?.playerData.nick_name ?? uid.ToString(CultureInfo.InvariantCulture);

    /// <summary>One gift that has been given.</summary>
    public sealed record GiftInfo(DefProto.Gift giftConfig, DefProto.Event giftEvent, TableGift giftLocalConfig, string FromName, string TargetName);
}
