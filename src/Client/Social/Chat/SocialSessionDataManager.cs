/*
 * The four methods here have empty bodies, so passing in friends or notes doesn't affect what
 * IsFriend returns.
 */
namespace Client;

/// <summary>The people that the player writes with.</summary>
public sealed partial class SocialSessionDataManager : Singleton<SocialSessionDataManager>, IOnClear
{
    public void Init() { }

    public void SetSocialFriendListData(IDictionary<string, DefProto.Social.Types.PersonInfo> friends) { }

    public void UpdateSocialFriendListData(string account, string notes) { }

    public void OnClear() { }
}
