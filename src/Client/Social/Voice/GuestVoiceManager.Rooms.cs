/*
 * These overloads have empty bodies, so they queue no request and invoke no action.
 */
namespace Client;

public sealed partial class GuestVoiceManager
{
    public void ForbiddenGuestVoice(bool en) { }

    public void RequestJoinRoom(string channelId, VoiceRoomManager.VoiceRoomType roomType, bool clearRequest, bool enableVoice, Action? action) { }

    public void RequestExitRoom(Action? action) { }
}
