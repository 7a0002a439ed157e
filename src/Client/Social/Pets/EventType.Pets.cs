/*
 * Names the events that tell screens and scenes about changes to the dog. Sender and listener must
 * use the same constant, and the strings must stay distinct, or listeners would receive each
 * other's events.
 */
namespace Client;

/// <summary>Event names for dogs and their homes.</summary>
public static partial class EventType
{
    public const string ReciveCandidateDog = "recive_candidate_dog";
    public const string PetDogInfoUpdate = "pet_dog_info_update";
    public const string PetModeChange = "pet_mode_change";
    /// <summary>
    /// Carries the new SubModelType, which the listener must accept as its argument.
    /// </summary>
    public const string PetSubModelChange = "pet_sub_model_change";
    public const string PetInteractiveHandState = "pet_interactive_hand_state";
    public const string ConfirmAdoptDog = "confirm_adopt_dog";
    public const string CpConfirmAdoptDog = "cp_confirm_adopt_dog";
    public const string CpConfirmDogName = "cp_confirm_dog_name";
    public const string AdoptDogCancel = "adopt_dog_cancel";
    public const string PetDogTrainingMapUpdate = "pet_dog_training_map_update";
    /// <summary>
    /// Carries the CommandType to train. CPDogMainUI answers it by requesting training mode.
    /// </summary>
    public const string PetDogTraingingSet = "pet_dog_trainging_set";
    public const string PetDogHouseBatheUpdate = "pet_dog_house_bathe_update";
    public const string AfterPetDogInit = "after_pet_dog_init";
    public const string PetDogAddFeel = "pet_dog_add_feel";
    public const string PetDogConfuse = "pet_dog_confuse";
    public const string ParkDogAnimationPlay = "park_dog_animation_play";
    public const string ParkDogOrderPanelUpdate = "park_dog_order_panel_update";
    /// <summary>
    /// Sent when the sparkles replace the foam, six seconds after the washing was completed, unless
    /// that timer is stopped first.
    /// </summary>
    public const string ParkBathCleanUp = "park_bath_clean_up";
}
