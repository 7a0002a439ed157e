namespace Client;

/// <summary>What the server refuses at more than one place, in the words that players read.</summary>
internal static class RefusalTexts
{
    private const float FailureTime = 2;
    private const string AllTaken = "当前设施位置已满";

    /// <summary>Why somebody can't be asked along, or taken on; null for what has nothing to do with them or the ride.</summary>
    public static string? OfGuest(string code) => code switch
    {
        "OBE-310" => AllTaken,
        "OBE-506" => "对方版本过低，不能参与",
        "OBE-311" => "目标玩家正在游玩其他设施",
        "OBE-109" => "目标玩家已在其他队伍中",
        "OBE-315" => "刚问过TA，过一会儿再试吧",
        _ => null,
    };

    /// <summary>Tells why somebody can't be asked along.</summary>
    /// <param name="failure">What is said when it has nothing to do with them; without it, nothing.</param>
    public static void TellOfGuest(string code, string? failure = null)
    {
        if (OfGuest(code) is { } reason) Util.ShowFlyText(reason);
        else if (failure is not null) Util.ShowFlyText(failure, FailureTime);
    }

    /// <summary>Tells who wanted to sit down that others were quicker.</summary>
    public static void TellOfSeat(string code, string message)
    {
        if (code is "OBE-302" or "OBE-310") Util.ShowFlyText(AllTaken);
    }

    /// <summary>Tells why a lobby can't do what its players want.</summary>
    public static void TellOfLobby(string code, string message)
    {
        var reason = (code, message) switch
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
