namespace Client;

/// <summary>Texts that tell players why the server has refused a request.</summary>
internal static class RefusalTexts
{
    private const float FailureTime = 2;
    private const string AllTaken = "当前设施位置已满";

    /// <summary>Returns why another player can't be invited, or null if there is no text for the error code.</summary>
    public static string? GetInviteeRefusal(string errorCode) => errorCode switch
    {
        "OBE-310" => AllTaken,
        "OBE-506" => "对方版本过低，不能参与",
        "OBE-311" => "目标玩家正在游玩其他设施",
        "OBE-109" => "目标玩家已在其他队伍中",
        "OBE-315" => "刚问过TA，过一会儿再试吧",
        _ => null,
    };

    /// <summary>Shows why another player can't be invited.</summary>
    /// <param name="defaultText">The text for all other reasons, or null to show nothing.</param>
    public static void ShowInviteeRefusal(string errorCode, string? defaultText = null)
    {
        if (GetInviteeRefusal(errorCode) is { } reason) Util.ShowFlyText(reason);
        else if (defaultText is not null) Util.ShowFlyText(defaultText, FailureTime);
    }

    /// <summary>Tells the player if all seats of a ride are taken. Other errors are ignored.</summary>
    public static void ShowSeatRefusal(string errorCode, string message)
    {
        if (errorCode is "OBE-302" or "OBE-310") Util.ShowFlyText(AllTaken);
    }

    /// <summary>Tells the player why the server has refused a request in a mini-game's lobby.</summary>
    public static void ShowLobbyRefusal(string errorCode, string message)
    {
        var reason = (errorCode, message) switch
        {
            ("OBE-100009", _) or (_, "game player num is invalid") => "当前房间不符合人数要求",
            ("OBE-100020", _) or (_, "billiards has low version") => "当前队伍存在低版本用户",
            ("OBE-100021", _) or (_, "house game not support change model") => "当前房间不支持切换模式",
            ("OBE-501", _) or (_, "invalid couple") => "非CP无法参与",
            ("OBE-508", _) => "必须要有一名男嘉宾才能参与游戏",
            ("OBE-8301", _) or (_, "qualifying is over") => "当前不是活动开放时间",
            _ => null,
        };
        if (reason is not null) GameLoader.Instance?.ShowTip(reason);
    }
}
