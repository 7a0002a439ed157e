/*
 * Init and OnClear have empty bodies, so calling them changes nothing.
 */
namespace Client;

/// <summary>What they wrote.</summary>
public sealed partial class SocialChatMsgDataManager : Singleton<SocialChatMsgDataManager>, IOnClear
{
    public void Init() { }

    public void OnClear() { }
}
