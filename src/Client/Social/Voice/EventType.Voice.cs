/*
 * Holds the string keys by which voice events are told apart; GlobalHostVoice, for one, registers
 * a bool listener with EventDispatcher under GlobalVoiceChange. The constants are compiled into
 * the code that uses them, so a changed value needs that code rebuilt.
 */
namespace Client;

/// <summary>Event names for voice rooms.</summary>
public static partial class EventType
{
    public const string JoinGuestVoiceRoom = "join_voice_room";
    public const string ExitGuestVoiceRoom = "exit_voice_room";
    public const string JoinRtcRoom = "join_rtc_room";
    public const string ExitRtcRoom = "exit_rtc_room";
    public const string SelfJoinVoiceRoom = "self_join_voice_room";
    public const string SelfExitVoiceRoom = "self_exit_voice_room";
    public const string SelfVoiceRoomPlayerChange = "self_voice_room_player_change";
    public const string JoinRtcSubRoom = "join_rtc_sub_room";
    public const string ExitRtcSubRoom = "exit_rtc_sub_room";
    public const string GuestPlayerVoiceChange = "guest_player_voice_change";
    public const string GlobalVoiceChange = "global_voice_change";
}
