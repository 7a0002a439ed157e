namespace Client;

/// <summary>The duel that the player is in.</summary>
public sealed partial class DuelDataManager : Singleton<DuelDataManager>, IOnClear
{
    public void Init() { }

    public void OnSCDuelInvitePush(DefProto.SCDuelInvitePush push) { }

    public void OnSCDuelInviteeReplyPush(DefProto.SCDuelInviteReplyPush push) { }

    public void OnDuelStatePush(DefProto.SCDuelStatePush push) { }

    public void OnClear() { }
}
